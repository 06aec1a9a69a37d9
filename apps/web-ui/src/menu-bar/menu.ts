import type { RequestChannel } from '@brondal/shared/messages/index.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { isDialogOffered } from '../main-window/MainDialogs.tsx'
import type { DialogState } from '../store/state.ts'

/** Lines part the groups of entries. */
export type AppMenu = { id: string; label: string; groups: AppMenuItem[][] }

export type AppMenuItem = {
  id: string
  label: string
  icon?: string
  /** Such as "Ctrl+Shift+L". It acts as long as the menu bar is there, whether or not the menu is open. */
  shortcut?: string
  /** The shortcut is one of the hotkeys that people can change. Once those exist, they act in its place. */
  isHotkey?: boolean
  disabled?: boolean
  /** Present on entries that switch something on and off. */
  checked?: boolean
  /** What the submenu holds. */
  children?: AppMenuItem[][]

  /** The request by which a window knows that the feature exists. */
  needs?: RequestChannel
  /** The dialog that comes with the feature, by the field of the store that opens it. */
  opens?: keyof DialogState

  onClick?(): unknown
  onMiddleClick?(): unknown
  /** Takes the place of the pointer in the window. */
  onContextMenu?(x: number, y: number): unknown
}

type Action = Omit<AppMenuItem, 'id' | 'label' | 'icon'>

/** `icon` is the name of a sprite without "client-". */
export const entry = (id: string, label: string, icon: string, action: Action): AppMenuItem => ({
  id,
  label,
  icon: `client-${icon}`,
  ...action,
})

/** An entry that is there when its request is served, and then does nothing but that. */
export function asks<Channel extends RequestChannel>(
  ...request: Parameters<typeof brondalInvoke<Channel>>
): Action {
  return { needs: request[0], onClick: () => brondalInvoke(...request) }
}

/** The menus without the entries of features that do not exist yet, and without what that leaves empty. */
export function offeredMenus(menus: AppMenu[]): AppMenu[] {
  return menus
    .map((menu) => ({ ...menu, groups: offeredGroups(menu.groups) }))
    .filter(({ groups }) => groups.length > 0)
}

function offeredGroups(groups: AppMenuItem[][]): AppMenuItem[][] {
  return groups.map((items) => items.filter(isOffered)).filter((items) => items.length > 0)
}

const isOffered = ({ needs, opens }: AppMenuItem) =>
  (!needs || isServed(needs)) && (!opens || isDialogOffered(opens))

/** Where a failure matters, people read of it in the event log. */
export async function choose(action: (() => unknown) | undefined): Promise<void> {
  try {
    await action?.()
  } catch (error) {
    console.error(error)
  }
}
