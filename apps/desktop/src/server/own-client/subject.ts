/*
 * Connects the requests about the own client with their functions, and offers `reapplyAwayStatus`
 * under `connected` so that an away status chosen earlier can reach a new connection.
 */
import type { ServerSubject } from '../../session/subject.ts'
import { reapplyAwayStatus } from './away.ts'
import { requestTalkPower, setOwnChannelCommander, setOwnNickname } from './own-client.ts'

export const ownClient = {
  connected: reapplyAwayStatus,
  requests: {
    'connection.setOwnNickname': ({ nickname }, { session }) => setOwnNickname(session, nickname),
    'connection.setOwnChannelCommander': ({ enabled }, { session }) =>
      setOwnChannelCommander(session, enabled),
    'connection.requestTalkPower': ({ message, enabled }, { session }) =>
      requestTalkPower(session, message, enabled),
    'connection.setOwnRecording': ({ recording }, { session }) => {
      // Unlike its neighbours, this goes straight to the service, and the answer is given without
      // waiting for anything.
      session.service.setOwnRecording(recording)
      return { ok: true }
    },
  },
} satisfies ServerSubject
