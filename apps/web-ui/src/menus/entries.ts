import type { ContextMenuItem } from '@brondal/shared/context-menu/records.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../i18n/language.ts'
import { forgetLetters, holdLetters } from '../keyboard/early-letters.ts'
import { useClientStore } from '../store/client-store.ts'

export const sep: ContextMenuItem = { type: 'separator' }

/** `icon` is the name of a sprite without "client-". */
export function entry(
  id: string,
  label: TextKey,
  icon?: string,
  more: Partial<ContextMenuItem> = {},
): ContextMenuItem {
  return { id, label: t(label), icon: icon && `client-${icon}`, ...more }
}

/** The first entry with this id, in the menu or in one below it. */
export function findMenuEntry(items: ContextMenuItem[], id: string): ContextMenuItem | null {
  for (const item of items) {
    const found = item.id === id ? item : findMenuEntry(item.submenu ?? [], id)
    if (found) return found
  }
  return null
}

/** Shows a menu in the window and answers the id of the chosen entry, or null. */
export async function showMenu(
  items: ContextMenuItem[],
  x: number,
  y: number,
  isOffered = (_id: string) => true,
): Promise<string | null> {
  const offered = offeredEntries(items, isOffered)
  if (offered.length === 0) return null
  const release = holdLetters(document.activeElement)
  const { ask } = useClientStore.getState().shownTab()
  const chosen = await ask('contextMenu.show', { x, y, items: offered }).finally(release)
  if (chosen === null) forgetLetters()
  return chosen
}

/** Without what is not offered, the submenus that leaves empty, and the lines that part nothing any more. */
function offeredEntries(items: ContextMenuItem[], isOffered: (id: string) => boolean): ContextMenuItem[] {
  const offered: ContextMenuItem[] = []
  let isNewGroup = false
  for (const item of items) {
    if (item.type === 'separator') {
      isNewGroup = offered.length > 0
      continue
    }
    const submenu = item.submenu && offeredEntries(item.submenu, isOffered)
    if (submenu ? submenu.length === 0 : !isOffered(item.id!)) continue
    if (isNewGroup) offered.push(sep)
    isNewGroup = false
    offered.push(submenu ? { ...item, submenu } : item)
  }
  return offered
}
