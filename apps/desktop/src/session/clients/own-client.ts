/*
 * Answers who we are on the current server and whether its protocol client can be used. It keeps
 * no state and reads the session model afresh at each call.
 */
import { Failure } from '../../i18n/failure.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { ProtocolConnectionStatus } from '../../protocol/client-options.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { SessionModel } from '../model/model.ts'

/** On the current server, 0 without one. */
export const ownClientId = ({ client }: SessionModel): number => client?.clientID() ?? 0

export function isSelfInvoker(model: SessionModel, { invokerid }: NotifyRow): boolean {
  const invokerId = parseInteger(invokerid, 0)
  // Without a client the own id is 0, and so is a missing invoker. The check for a positive id
  // keeps those two from matching.
  return invokerId > 0 && invokerId === ownClientId(model)
}

export function requireConnectedClient({ client, state }: SessionModel): NativeProtocolClient {
  if (!client || state !== 'connected') throw new Failure('connection.notConnected')
  return client
}

/**
 * Asks more than requireConnectedClient: the client must still be the session's own and must
 * itself report a connection. A client kept across an await may fail either check.
 */
export function isClientCommandReady(
  model: SessionModel,
  client: NativeProtocolClient | null | undefined,
): boolean {
  return (
    !!client &&
    client === model.client &&
    model.state === 'connected' &&
    client.status === ProtocolConnectionStatus.Connected
  )
}
