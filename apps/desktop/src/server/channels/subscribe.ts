import type { ChannelSubscribeRequest } from '@brondal/shared/channels/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/** Whether the server is to tell who comes and goes in a channel. */
export async function subscribeChannel(
  { service }: Session,
  { channelId, subscribe }: ChannelSubscribeRequest,
): Promise<void> {
  const cid = parseTreeBigInt(channelId, 'ch-')
  if (cid === undefined) throw new Failure('channels.invalid')
  const command = subscribe ? 'channelsubscribe' : 'channelunsubscribe'
  await service.requireConnectedClient().execCommand(command, { cid })
  const channel = service.resolveChannelLogName(cid)
  service.pushEvent(t(subscribe ? 'channels.subscribed' : 'channels.unsubscribed', { channel }), 'info')
}
