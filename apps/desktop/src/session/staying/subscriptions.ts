import { t } from '../../i18n/app-locale.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId } from '../../protocol/values.ts'
import { requireConnectedClient } from '../clients/own-client.ts'
import type { SessionCore } from '../core.ts'
import { pushEvent, pushFailure } from '../event-log/log.ts'
import { keptForConnection } from '../kept.ts'
import type { Session } from '../session.ts'

/** `told` is what the server has said last of a channel. */
const subscriptionsOf = keptForConnection(() => ({ wantsAll: true, told: new Map<bigint, boolean>() }))

/** Servers tell who comes and goes only in the channels that we subscribe to, and in our own. */
export async function setSubscribeAllChannels(
  session: SessionCore,
  subscribe: boolean,
  client = requireConnectedClient(session.model),
): Promise<void> {
  await client.execCommand(subscribe ? 'channelsubscribeall' : 'channelunsubscribeall')
  if (session.model.client !== client) return
  const subscriptions = subscriptionsOf(session)
  subscriptions.wantsAll = subscribe
  // Of our own channel the server says nothing, since we still see who is there.
  if (!subscribe) subscriptions.told.clear()
  pushEvent(session, t(subscribe ? 'connection.subscribedAll' : 'connection.unsubscribedAll'), 'info')
}

export async function subscribeAllChannels(
  session: SessionCore,
  client: NativeProtocolClient,
): Promise<void> {
  try {
    await setSubscribeAllChannels(session, true, client)
  } catch (error) {
    // Why a connection has ended is told elsewhere.
    if (session.model.client === client) pushFailure(session, 'connection.subscriptionFailed', error, 'warn')
  }
}

export const noteSubscription = (isSubscribed: boolean) => (session: Session, row: NotifyRow) => {
  const channelId = parseBigIntId(row.cid)
  if (session.model.channelMap.has(channelId)) subscriptionsOf(session).told.set(channelId, isSubscribed)
}

export function isSubscribedTo(session: Session, channelId: bigint): boolean {
  const { wantsAll, told } = subscriptionsOf(session)
  return channelId === session.model.ownChannelId || (told.get(channelId) ?? wantsAll)
}
