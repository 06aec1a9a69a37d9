import type { Subject } from '../requests/subject.ts'
import { showContextMenu } from './context-menu.ts'

export const contextMenus = {
  requests: { 'contextMenu.show': (menu, { window }) => showContextMenu(window, menu) },
} satisfies Subject
