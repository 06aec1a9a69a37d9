import { IPC_CHANNELS, type RequestChannel } from '@brondal/shared/messages/index.ts'
import type { RequestOperation } from '@brondal/shared/messages/operation.ts'
import { BrowserWindow, ipcMain } from '@brondal/shell/index.ts'
import { errorMessage } from '../protocol/errors.ts'
import { followPagesWithTrees } from '../windows/tree-events.ts'
import { type AnyHandler, answer } from './answer.ts'
import type { Call, RequestHandlers } from './subject.ts'

/** Every name of the message table gets an answer, if only that nobody serves it. Answers the names that are served. */
export function registerIpc(
  handlers: RequestHandlers,
  application: Pick<Call, 'services' | 'windows'>,
): string[] {
  followPagesWithTrees()
  const served: string[] = []
  for (const [channel, operation] of allRequests()) {
    const handler = handlers[channel] as AnyHandler | undefined
    if (handler) served.push(channel)
    ipcMain.handle(channel, async ({ sender }, payload?: unknown, connectionId?: unknown) => {
      try {
        if (!handler) throw new Error(`The request "${channel}" is not served yet.`)
        const window = BrowserWindow.fromWebContents(sender)
        // It has closed in the meantime, and nobody waits for the answer.
        if (!window) return
        return await answer(operation, handler, { payload, connectionId }, { ...application, window })
      } catch (error) {
        logFailure(channel, error)
        // The page gets the message, and the key of the text that it is.
        throw error
      }
    })
  }
  return served
}

function allRequests(): [RequestChannel, RequestOperation][] {
  return Object.entries(IPC_CHANNELS).flatMap(([family, operations]) =>
    Object.entries(operations)
      .filter(([, { kind }]) => kind === 'request')
      .map(([name, operation]): [RequestChannel, RequestOperation] => [
        `${family}.${name}` as RequestChannel,
        operation,
      ]),
  )
}

/** A refusal is part of a normal evening, and its message says it all. Only a fault in our code needs its stack. */
function logFailure(channel: string, error: unknown): void {
  const isFault = [TypeError, RangeError, ReferenceError].some((Fault) => error instanceof Fault)
  if (isFault) console.error(`Error occurred in handler for '${channel}':`, error)
  else console.warn(`[requests] ${channel}: ${errorMessage(error)}`)
}
