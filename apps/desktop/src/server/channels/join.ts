import { classifyChannelJoinError } from '@brondal/shared/channels/join-errors.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import { rememberChannelPassword } from '../../session/joining/wanted-channel.ts'
import type { Session } from '../../session/session.ts'
import { sendClientMove } from './client-move.ts'

const OWN_SWITCH_MS = 1_500

/** Moves the own client into a channel; answers its tree id. */
export async function joinChannel(
  session: Session,
  channelTreeId: string,
  password?: string,
): Promise<string> {
  const { model, service } = session
  service.requireConnectedClient()
  const channel = model.channelMap.get(parseTreeBigInt(channelTreeId, 'ch-') ?? 0n)
  if (!channel) throw new Failure('serverError.noSuchChannel')
  const name = service.resolveChannelLogName(channel.id)
  service.pushEvent(t('channels.switching', { channel: name }), 'system')
  service.setSelfChannelSwitchUntil(performance.now() + OWN_SWITCH_MS)
  try {
    await sendClientMove(session, service.ownClientId(), channel.id, password)
  } catch (error) {
    service.setSelfChannelSwitchUntil(0)
    throw joinFailure(error)
  }
  // The move itself comes as a notification, and so may the next one already, if somebody moved us on.
  rememberChannelPassword(model, channel.id, password)
  service.pushEvent(t('channels.entered', { channel: name }), 'system')
  return channelTreeId
}

function joinFailure(error: unknown): unknown {
  const { key } = classifyChannelJoinError(error)
  return key ? new Failure(key, undefined, { cause: error }) : error
}
