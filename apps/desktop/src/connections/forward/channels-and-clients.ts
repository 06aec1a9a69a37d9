import type { RequestHandlers } from '../../requests/register.ts'
import type { ConnectionService } from '../operations.ts'

export function channelAndClientRequests(connections: ConnectionService) {
  const { active, tryActive, pluginSession } = connections
  /** A request may name its tab itself. */
  const named = ({ connectionId = '' }) => pluginSession(connectionId)

  return {
    'connection.joinChannel': ({ channelId, password }) => active().joinChannel(channelId, password),
    'connection.moveChannels': (move) => active().moveChannels(move),
    'connection.subscribeAllChannels': ({ subscribe }) => active().setSubscribeAllChannels(subscribe),

    'connection.moveClient': ({ clientId, channelId, password }) =>
      active().moveClient(clientId, channelId, password),
    'connection.moveClients': ({ clientIds, channelId, password }) =>
      active().moveClients(clientIds, channelId, password),
    'connection.kickClient': (kick) => named(kick).kickClient(kick.clientId, kick.reasonId, kick.reason),
    'connection.banClient': (ban) => named(ban).banClient(ban.clientId, ban.reason, ban.durationSeconds),
    'connection.pokeClient': ({ clientId, message }) => active().pokeClient(clientId, message),
    'connection.setClientTalker': ({ clientId, enabled }) => active().setClientTalker(clientId, enabled),
    'connection.editClientDescription': ({ clientId, description }) =>
      active().editClientDescription(clientId, description),
    'connection.sendPrivateChatStatus': ({ channelId, status }) =>
      active().sendPrivateChatStatus(channelId, status),

    'connection.setOwnNickname': (change) => named(change).setOwnNickname(change.nickname),
    'connection.setOwnChannelCommander': ({ enabled }) => active().setOwnChannelCommander(enabled),
    'connection.requestTalkPower': ({ message, enabled }) => active().requestTalkPower(message, enabled),
    'connection.setOwnRecording': ({ recording }) => {
      tryActive()?.setOwnRecording(recording)
      return { ok: true }
    },
  } satisfies RequestHandlers
}
