import { ipcMain } from '@brondal/shell/index.ts'
import type { ConnectionService } from '../connections/operations.ts'

/** The tab that a dialog belongs to: the requested one, else that of the asking window, else the active one. */
export function connectionIdForDialog(connections: ConnectionService, requested = ''): string {
  return (
    requested.trim() || connections.currentInvokeConnectionId() || connections.getActiveConnectionId() || ''
  )
}

/**
 * The requests of a window act on the tab that its address names. Each window tells its fragment between its requests:
 * when it is used again for another tab, the last ones of the old view still reach the old tab.
 */
export function bindWindowsToTabs(connections: ConnectionService): void {
  ipcMain.on('bridge.fragment', ({ sender }, fragment: string) => {
    const [, query] = fragment.split('?')
    const connectionId = new URLSearchParams(query).get('connectionId')
    if (!connectionId) return connections.unpinRenderer(sender.id)
    if (!connections.rendererPin(sender.id)) {
      sender.once('destroyed', () => connections.unpinRenderer(sender.id))
    }
    connections.pinRenderer(sender.id, connectionId)
  })
}
