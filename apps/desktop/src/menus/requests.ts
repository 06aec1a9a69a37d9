/*
 * Opens the menu a page asks for, with server icons when the call has a session.
 */
import type { Subject } from '../requests/subject.ts'
import { resolveIcon } from '../server/server-icons/icons.ts'
import { showContextMenu } from './context-menu.ts'

export const contextMenus = {
  requests: {
    'contextMenu.show': (menu, { window, session }) =>
      showContextMenu(window, menu, session ? (icon) => resolveIcon(session, icon) : undefined),
  },
} satisfies Subject
