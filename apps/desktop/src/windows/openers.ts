import type { Call, RequestHandlers } from '../requests/subject.ts'
import type { Dialog, DialogTable } from './dialog.ts'
import { openDialog } from './dialogs.ts'

/** Every window of a table opens by its request. */
export function openersOf(windows: DialogTable = {}): RequestHandlers {
  const openers = Object.entries<Dialog<never>>(windows).map(([channel, dialog]) => [
    channel,
    async (request: never, { session, application, window }: Call) => {
      await openDialog(dialog, request, application.windows, session?.connectionId, window)
      return { ok: true }
    },
  ])
  return Object.fromEntries(openers)
}
