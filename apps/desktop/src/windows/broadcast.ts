import type { EventChannel, EventPayload } from '@brondal/shared/messages/index.ts'
import { BrowserWindow } from '@brondal/shell/index.ts'
import { sendTree } from './tree-events.ts'

/** Tells pages of something that has happened: all of them, or the one that it concerns. */
export type Tell = <Channel extends EventChannel>(event: Channel, payload: EventPayload<Channel>) => void

/** Tells every window. One that does not listen yet reads the state by request when it does. */
export const broadcast: Tell = (event, payload) => {
  for (const window of BrowserWindow.getAllWindows()) sendToWindow(window, event, payload)
}

/** Tells one window alone, if it is there. */
export function sendToWindow<Channel extends EventChannel>(
  window: BrowserWindow | null,
  event: Channel,
  payload: EventPayload<Channel>,
): void {
  if (event !== 'connection.treeChanged') window?.webContents.send(event, payload)
  else if (window) sendTree(window.webContents, payload as EventPayload<'connection.treeChanged'>)
}

/** Some page has yet to deal with a lot of what it was told. */
export const arePagesBehind = () =>
  BrowserWindow.getAllWindows().some(({ webContents }) => webContents.isBehind())
