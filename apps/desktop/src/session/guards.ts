import { Failure } from '../i18n/failure.ts'
import { ProtocolConnectionStatus } from '../protocol/client-options.ts'
import type { SessionCore, SessionPart } from './core.ts'
import { clientCanTalkInChannel } from './tree/talk-right.ts'

/** What server operations ask before they send something, and while they do. */
export function createGuards({ model }: SessionCore) {
  let suppressions = 0
  const ownClientId = () => model.client?.clientID() ?? 0

  return {
    ownClientId,

    requireConnectedClient() {
      if (!model.client || model.state !== 'connected') throw new Failure('connection.notConnected')
      return model.client
    },

    isClientCommandReady: (client) =>
      !!client &&
      client === model.client &&
      model.state === 'connected' &&
      client.status === ProtocolConnectionStatus.Connected,

    async withSuppressedCommandErrors(action) {
      suppressions += 1
      try {
        return await action()
      } finally {
        suppressions -= 1
      }
    },
    areCommandErrorsSuppressed: () => suppressions > 0,

    ownClientCanTalk() {
      const own = model.clientMap.get(ownClientId())
      return !!own && clientCanTalkInChannel(own, model.channelMap.get(own.channelID))
    },
  } satisfies SessionPart
}
