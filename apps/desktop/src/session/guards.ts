import { ProtocolConnectionStatus } from '../protocol/client-options.ts'
import { errorMessage } from '../protocol/errors.ts'
import type { SessionCore } from './core.ts'
import type { GuardOperations } from './operations.ts'
import { clientCanTalkInChannel } from './tree/talk-right.ts'

/** What server operations ask before they send something, and while they do. */
export function createGuards({ model }: SessionCore): GuardOperations {
  let suppressions = 0
  const ownClientId = () => model.client?.clientID() ?? 0

  return {
    ownClientId,

    requireConnectedClient() {
      if (!model.client || model.state !== 'connected') throw new Error('Nicht mit einem Server verbunden')
      return model.client
    },

    isClientCommandReady: (client) =>
      !!client &&
      client === model.client &&
      model.state === 'connected' &&
      client.status === ProtocolConnectionStatus.Connected,

    isTransientProtocolError: (error) =>
      /not running|not connected|disconnected|timeout|aborted|econnreset|epipe/i.test(errorMessage(error)),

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
  }
}
