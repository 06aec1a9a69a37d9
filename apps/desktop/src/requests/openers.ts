/*
 * Turns a table of dialogs into request handlers under the same names. Each opens its dialog with
 * the connection and server of the asking page's tab, and passes on the window that asked.
 */
import type { ServerCall, ServerRequestHandlers } from '../session/subject.ts'
import type { Dialog, DialogTable } from '../windows/dialog.ts'
import { openDialog } from '../windows/dialogs.ts'

/** Every window of a table opens by its request. */
export function openersOf(windows: DialogTable = {}): ServerRequestHandlers {
  const openers = Object.entries<Dialog<never>>(windows).map(([channel, dialog]) => [
    channel,
    async (request: never, { session, application, window }: ServerCall) => {
      // Without a session both ids are undefined.
      const shown = { connectionId: session?.connectionId, serverId: session?.model.serverInfo?.uniqueId }
      await openDialog(dialog, request, application.windows, shown, window)
      return { ok: true }
    },
  ])
  return Object.fromEntries(openers)
}
