import { type BrowserWindow, dialog } from '@brondal/shell/index.ts'
import { t } from '../i18n/app-locale.ts'
import type { ServerTabs } from '../session/server-tabs.ts'

/** Whoever ends the program leaves all servers. Answers false when people stay. */
export async function mayLeaveServers(connections: ServerTabs, window: BrowserWindow): Promise<boolean> {
  const { connections: tabs } = connections.listConnections()
  if (tabs.every(({ state }) => state === 'disconnected' || state === 'error')) return true
  window.show()
  const { response } = await dialog.showMessageBox(window, {
    type: 'question',
    title: t('desktop.closeConfirmTitle'),
    message: t('desktop.closeConfirmMessage'),
    detail: t('desktop.closeConfirmDetail'),
    buttons: [t('desktop.closeConfirmQuitConnected'), t('common.cancel')],
    defaultId: 1,
    cancelId: 1,
  })
  return response === 0
}
