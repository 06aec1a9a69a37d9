import type { ServerSubject } from '../../session/subject.ts'
import { joinChannel } from './join.ts'
import { moveChannels } from './move.ts'
import { subscribeChannel } from './subscribe.ts'

export const channels = {
  requests: {
    'connection.joinChannel': ({ channelId, password }, { session }) =>
      joinChannel(session, channelId, password),
    'connection.moveChannels': (move, { session }) => moveChannels(session, move),
    'connection.subscribeChannel': (request, { session }) => subscribeChannel(session, request),
    'connection.subscribeAllChannels': ({ subscribe }, { session }) =>
      session.service.setSubscribeAllChannels(subscribe),
  },
} satisfies ServerSubject
