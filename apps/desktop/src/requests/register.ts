import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { IPC_CHANNELS } from '@brondal/shared/messages/index.ts'
import type { Operation, RequestOperation, SendOperation } from '@brondal/shared/messages/operation.ts'
import { BrowserWindow, ipcMain } from '@brondal/shell/index.ts'
import { inOurWords } from '../i18n/system-failure.ts'
import { type AnyHandler, answer } from '../session/answer.ts'
import type { AppServices, ServerCall, ServerRequestHandlers } from '../session/subject.ts'
import { windowAsker } from '../windows/asker.ts'
import { followPagesWithTrees } from '../windows/tree-events.ts'

/** Every name of the message table gets an answer, if only that nobody serves it. Answers the names that are served. */
export function registerIpc(handlers: ServerRequestHandlers, application: AppServices): string[] {
  followPagesWithTrees()
  const served: string[] = []
  for (const [channel, operation] of Object.entries<Operation>(IPC_CHANNELS)) {
    const handler = (handlers as Record<string, AnyHandler | undefined>)[channel]
    if (handler) served.push(channel)
    if (operation.kind === 'request') serve(channel, operation, handler, application)
    if (operation.kind === 'send') hear(channel, operation, handler, application)
  }
  return served
}

function serve(
  channel: string,
  operation: RequestOperation,
  handler: AnyHandler | undefined,
  application: AppServices,
): void {
  ipcMain.handle(channel, async ({ sender }, payload?: unknown, connectionId?: unknown) => {
    try {
      if (!handler) throw new Error(`The request "${channel}" is not served yet.`)
      const window = BrowserWindow.fromWebContents(sender)
      // It has closed in the meantime, and nobody waits for the answer.
      if (!window) return
      const by = { ...windowAsker(window), application }
      return await answer(operation, handler, { payload, connectionId }, by)
    } catch (error) {
      logFailure(channel, error)
      // The page gets the message, the key of the text that it is, and the server's number.
      throw inOurWords(error)
    }
  })
}

/** What a page only tells. */
function hear(
  channel: string,
  { payload }: SendOperation,
  handler: AnyHandler | undefined,
  application: AppServices,
): void {
  ipcMain.on(channel, (_, told?: unknown) => {
    handler?.(payload.parse(told), { application } as ServerCall)
  })
}

/** A refusal is part of a normal evening, and its message says it all. Only a fault in our code needs its stack. */
function logFailure(channel: string, error: unknown): void {
  const isFault = [TypeError, RangeError, ReferenceError].some((Fault) => error instanceof Fault)
  if (isFault) console.error(`Error occurred in handler for '${channel}':`, error)
  else console.warn(`[requests] ${channel}: ${errorMessage(error)}`)
}
