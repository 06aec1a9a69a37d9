import {
  IPC_CHANNELS,
  type RequestChannel,
  type RequestPayload,
  type RequestReply,
} from '@brondal/shared/messages/index.ts'
import type { RequestOperation } from '@brondal/shared/messages/operation.ts'
import { BrowserWindow, ipcMain, type WebContents } from '@brondal/shell/index.ts'
import { z } from 'zod'
import type { ConnectionService } from '../connections/operations.ts'
import { errorMessage } from '../protocol/errors.ts'
import type { AppServices } from '../services/app-services.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import { bindWindowsToTabs } from '../windows/tab-pin.ts'
import { followPagesWithTrees } from '../windows/tree-events.ts'
import { allHandlers } from './all-handlers.ts'

/** What answers the requests of the pages, by their names. The payloads are checked before. */
export type RequestHandlers = {
  [Channel in RequestChannel]?: (
    payload: RequestPayload<Channel>,
    call: Call,
  ) => RequestReply<Channel> | Promise<RequestReply<Channel>>
}

export type Call = {
  /** Whose request it is. */
  window: BrowserWindow
  /** The payload as it came, without the defaults of its record. It has passed the check. */
  sent: unknown
}

type AnyHandler = (payload: unknown, call: Call) => unknown

/** Answers the names of the requests that have a handler. */
export function registerIpc(services: AppServices, windows: AppWindows): string[] {
  return registerRequests(allHandlers(services, windows), services.connection)
}

/** Every name of the message table gets an answer, if only that nobody serves it. */
export function registerRequests(handlers: RequestHandlers, connections: ConnectionService): string[] {
  bindWindowsToTabs(connections)
  followPagesWithTrees()
  const served: string[] = []
  for (const [channel, operation] of allRequests()) {
    const handler = handlers[channel] as AnyHandler | undefined
    if (handler) served.push(channel)
    ipcMain.handle(channel, async ({ sender }, payload?: unknown) => {
      try {
        if (!handler) throw new Error(`The request "${channel}" is not served yet.`)
        return await answer(operation, handler, payload, sender, connections)
      } catch (error) {
        logFailure(channel, error)
        // The page gets the message alone.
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

function answer(
  { request, tab }: RequestOperation,
  handler: AnyHandler,
  payload: unknown,
  sender: WebContents,
  connections: ConnectionService,
): unknown {
  const checked = request.safeParse(payload)
  if (!checked.success) throw new Error(describeIssues(checked.error))
  const window = BrowserWindow.fromWebContents(sender)
  // It has closed in the meantime, and nobody waits for the answer.
  if (!window) return
  const pin = tab === 'bound' ? connections.rendererPin(sender.id) : undefined
  return connections.runWithPinnedConnection(pin, () => handler(checked.data, { window, sent: payload }))
}

/** A refusal is part of a normal evening, and its message says it all. Only a fault in our code needs its stack. */
function logFailure(channel: string, error: unknown): void {
  const isFault = [TypeError, RangeError, ReferenceError].some((Fault) => error instanceof Fault)
  if (isFault) console.error(`Error occurred in handler for '${channel}':`, error)
  else console.warn(`[requests] ${channel}: ${errorMessage(error)}`)
}

/** One line that says what is wrong, and in which fields. */
function describeIssues({ issues }: z.ZodError): string {
  const fieldsByMessage = Map.groupBy(issues, ({ message }) => message)
  return [...fieldsByMessage]
    .map(([message, faulty]) => {
      const fields = faulty.map(({ path }) => z.core.toDotPath(path)).filter(Boolean)
      return fields.length > 0 ? `${message} (${fields.join(', ')})` : message
    })
    .join('; ')
}
