import { BrowserWindow, Menu, type WebContents } from '@brondal/shell/index.ts'
import { t } from '../i18n/app-locale.ts'

/** Gives the text fields of a page their menu. */
export function attachDefaultEditContextMenu(page: WebContents): void {
  page.on('context-menu', ({ x, y, isEditable, editFlags }) => {
    const window = BrowserWindow.fromWebContents(page)
    if (!isEditable || !window) return
    const menu = Menu.buildFromTemplate([
      { role: 'cut', label: t('context.edit.cut'), enabled: editFlags.canCut },
      { role: 'copy', label: t('context.edit.copy'), enabled: editFlags.canCopy },
      { role: 'paste', label: t('context.edit.paste'), enabled: editFlags.canPaste },
      { type: 'separator' },
      { role: 'selectAll', label: t('context.edit.selectAll'), enabled: editFlags.canSelectAll },
    ])
    menu
      .popup({ window, x: Math.round(x), y: Math.round(y) })
      .catch((error) => console.error('[context-menu] failed to show the edit menu:', error))
  })
}
