/*
 * Opens the menu a page asks for through inWindow, which supplies the window; server icons need a
 * session.
 */
import { resolveIcon } from '../server/server-icons/icons.ts'
import type { ServerSubject } from '../session/subject.ts'
import { inWindow } from '../windows/asker.ts'
import { showContextMenu } from './context-menu.ts'

export const contextMenus = {
  requests: {
    'contextMenu.show': inWindow((menu, { window, session }) =>
      showContextMenu(window, menu, session ? (icon) => resolveIcon(session, icon) : undefined),
    ),
  },
} satisfies ServerSubject
