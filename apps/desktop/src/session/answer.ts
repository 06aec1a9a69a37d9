import type { RequestOperation } from '@brondal/shared/messages/operation.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import { z } from 'zod'
import { Failure } from '../i18n/failure.ts'
import type { Asker } from '../windows/asker.ts'
import { serverOfWindow } from '../windows/dialogs.ts'
import type { ServerTabs } from './server-tabs.ts'
import type { Session } from './session.ts'
import type { ServerCall } from './subject.ts'

export type AnyHandler = (payload: unknown, call: ServerCall) => unknown

/** What a page sends: the payload, and the id of the server tab that it shows. */
export type Asked = { payload?: unknown; connectionId?: unknown }

/** Checks what a page asks for, and runs the handler for the server tab that the page shows. */
export function answer(
  operation: RequestOperation,
  handler: AnyHandler,
  { payload, connectionId }: Asked,
  by: Asker & Pick<ServerCall, 'application'>,
): unknown {
  const checked = operation.request.safeParse(payload)
  if (!checked.success) throw new Error(describeIssues(checked.error))
  const shownId = typeof connectionId === 'string' && connectionId ? connectionId : undefined
  const found = findSession(by.application.connection, shownId, checked.data, operation)
  const session = found && isMeant(found, by.window) ? found : null
  if (!session && operation.tab === 'needed') {
    if ('withoutTab' in operation) return operation.withoutTab
    throw new Failure(shownId ? 'connection.tabOfWindowGone' : 'connection.notConnected')
  }
  return handler(checked.data, { ...by, session, connectionId: shownId, sent: payload })
}

/** The session of the tab that the page shows. A request may name another one, by what people call it. */
function findSession(
  connections: ServerTabs,
  shownId: string | undefined,
  payload: unknown,
  { tab }: RequestOperation,
): Session | null {
  const { connectionId: named } = Object(payload)
  if (tab === 'needed' && typeof named === 'string' && named.trim()) return connections.pluginSession(named)
  return shownId ? connections.trySession(shownId) : null
}

/** A window outlives the change to another server, where the same ids mean other channels and other people. */
function isMeant({ model }: Session, window: BrowserWindow | null): boolean {
  const serverId = serverOfWindow(window)
  const shownId = model.serverInfo?.uniqueId
  return !serverId || !shownId || serverId === shownId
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
