import type { EventChannel, EventPayload } from '@brondal/shared/messages/index.ts'
import { BrowserWindow } from '@brondal/shell/index.ts'
import { sendTree } from './tree-events.ts'

/** Tells every window. One that does not listen yet reads the state by request when it does. */
export function broadcast<Channel extends EventChannel>(
  event: Channel,
  payload: EventPayload<Channel>,
): void {
  for (const { webContents } of BrowserWindow.getAllWindows()) {
    if (event === 'connection.treeChanged') {
      sendTree(webContents, payload as EventPayload<'connection.treeChanged'>)
    } else {
      webContents.send(event, payload)
    }
  }
}

/** Tells one window alone, if it is there. */
export function sendToWindow<Channel extends EventChannel>(
  window: BrowserWindow | null,
  event: Channel,
  payload: EventPayload<Channel>,
): void {
  window?.webContents.send(event, payload)
}
