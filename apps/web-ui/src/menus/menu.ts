import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { RequestChannel, RequestInput } from '@brondal/shared/messages/index.ts'
import { isServed } from '../bridge/brondal.ts'
import { useClientStore } from '../store/client-store.ts'
import type { DialogStore } from '../store/dialogs.ts'

/** Lines part the groups of entries. */
export type AppMenu = { id: string; label: string; groups: AppMenuItem[][] }

export type AppMenuItem = {
  id: string
  label: string
  icon?: string
  /** Such as "Ctrl+Shift+L". It acts as long as the menu bar is there, whether or not the menu is open. */
  shortcut?: string
  /** The same for keys that people can change, as they read them. Those act by themselves. */
  hotkey?: string
  disabled?: boolean
  /** Present on entries that switch something on and off. */
  checked?: boolean
  /** What the submenu holds. */
  children?: AppMenuItem[][]

  /** The request by which a window knows that the feature exists. */
  needs?: RequestChannel
  /** The dialog that comes with the feature, by the field of the store that opens it. */
  opens?: string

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

type PayloadArguments<Payload> = undefined extends Payload ? [payload?: Payload] : [payload: Payload]

/** An entry that is there when its request is served, and then does nothing but that. */
export function asks<Channel extends RequestChannel>(
  name: Channel,
  ...[payload]: PayloadArguments<RequestInput<Channel>>
): Action {
  // Requests about no server don't mind that it names one.
  const ask = () =>
    (useClientStore.getState().shownTab().ask as (name: string, payload: unknown) => unknown)(name, payload)
  return { needs: name, onClick: ask }
}

/** An entry that is there when its dialog is. `target` is what the dialog is about. */
export const opens = <Field extends string>(
  field: Field,
  target: Parameters<DialogStore['openDialog']>[1] = true,
): Action => ({
  opens: field,
  // A new target each time: a dialog that is open beside the window begins anew, and has the keyboard.
  onClick: () => useClientStore.getState().openDialog(field, structuredClone(target) as never),
})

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
  (!needs || isServed(needs)) && (!opens || useClientStore.getState().isDialogOffered(opens))

/** What fails is told in passing: no dialog is open that could say it. */
export async function choose(action: (() => unknown) | undefined): Promise<void> {
  try {
    await action?.()
  } catch (error) {
    useClientStore.getState().showToast(errorText(error))
  }
}
