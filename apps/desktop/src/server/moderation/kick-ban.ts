/*
 * Kicks and bans clients and reports each success as an event with the moved-kicked sound kind. A
 * refused kick is turned into a failure that names the person, while a refused ban is passed on as
 * it came.
 */
import type { KickClientRequest } from '@brondal/shared/moderation/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { commandErrorId, ERROR_INSUFFICIENT_PERMISSIONS, errorMessage } from '../../protocol/errors.ts'
import { ViewReasonId } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/**
 * Also used by the bulk move, which goes on when somebody has left.
 */
export const NO_SUCH_CLIENT = 512
const LONGEST_KICK_REASON = 255

export async function kickClient(
  { model, service }: Session,
  clientId: number,
  reasonId: KickClientRequest['reasonId'],
  reason = '',
): Promise<void> {
  const client = service.requireConnectedClient()
  // Read before the command, since the client may have left the model by the time the answer is
  // here.
  const name = model.clientMap.get(clientId)?.nickname ?? `Client ${clientId}`
  const isFromChannel = reasonId === ViewReasonId.ChannelKick
  // Longer reasons are cut rather than refused.
  const reasonmsg = reason.slice(0, LONGEST_KICK_REASON)
  try {
    await client.execCommand('clientkick', { clid: clientId, reasonid: reasonId, reasonmsg })
  } catch (error) {
    throw kickFailure(error, name, isFromChannel)
  }
  const line = t(isFromChannel ? 'moderation.kickedFromChannel' : 'moderation.kickedFromServer', { name })
  service.pushEvent(line, 'info', 'moved-kicked')
}

function kickFailure(error: unknown, name: string, isFromChannel: boolean): unknown {
  const id = commandErrorId(error)
  // An id of 0 means that the error is no refusal by the server, such as a timeout, so it keeps
  // its own message.
  if (id === 0) return error
  if (id === ERROR_INSUFFICIENT_PERMISSIONS) {
    return new Failure(isFromChannel ? 'moderation.channelKickForbidden' : 'moderation.serverKickForbidden', {
      name,
    })
  }
  if (id === NO_SUCH_CLIENT) return new Failure('moderation.clientGone', { name })
  return new Failure('moderation.kickRefused', { id, reason: errorMessage(error).trim() })
}

/** 0 seconds ban for good. */
export async function banClient(
  { model, service }: Session,
  clientId: number,
  reason = '',
  durationSeconds = 0,
): Promise<void> {
  const client = service.requireConnectedClient()
  const { uid, nickname } = model.clientMap.get(clientId) ?? {}
  // The ban is bound to the identity and not to the connection id, so without one nothing is sent.
  if (!uid) throw new Failure('moderation.banNeedsId')
  await client.execCommand('banclient', { uid, banreason: reason, time: durationSeconds })
  service.pushEvent(t('moderation.banned', { clientId: `${nickname} (${clientId})` }), 'info', 'moved-kicked')
}
