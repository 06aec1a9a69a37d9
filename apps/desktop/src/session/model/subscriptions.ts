import { t } from '../../i18n/app-locale.ts'
import { parseBigIntId } from '../../protocol/values.ts'
import type { SessionCore, SessionPart } from '../core.ts'

/** Servers tell who comes and goes only in the channels that we subscribe to, and in our own. */
export function createSubscriptions({ model, service }: SessionCore) {
  let wantsAll = true
  /** What the server has said last of a channel. */
  const told = new Map<bigint, boolean>()

  return {
    async setSubscribeAllChannels(subscribe, client = service.requireConnectedClient()) {
      await client.execCommand(subscribe ? 'channelsubscribeall' : 'channelunsubscribeall')
      if (model.client !== client) return
      wantsAll = subscribe
      // Of our own channel the server says nothing, since we still see who is there.
      if (!subscribe) told.clear()
      service.pushEvent(t(subscribe ? 'connection.subscribedAll' : 'connection.unsubscribedAll'), 'info')
    },

    async subscribeAllChannels(client) {
      try {
        await service.setSubscribeAllChannels(true, client)
      } catch (error) {
        // Why a connection has ended is told elsewhere.
        if (model.client === client) service.pushFailure('connection.subscriptionFailed', error, 'warn')
      }
    },

    noteSubscription({ cid }, isSubscribed) {
      const channelId = parseBigIntId(cid)
      if (model.channelMap.has(channelId)) told.set(channelId, isSubscribed)
    },
    isSubscribedTo: (channelId) => channelId === model.ownChannelId || (told.get(channelId) ?? wantsAll),

    reset() {
      wantsAll = true
      told.clear()
    },
  } satisfies SessionPart
}
