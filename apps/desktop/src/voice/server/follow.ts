import type { SessionFollower } from '../../session/followers.ts'
import type { Hearing } from './hearing.ts'

/** Tells the voice service who comes, goes and talks on every server. Sessions may exist before it. */
export function followVoices(voice: () => Hearing['service']): SessionFollower {
  return {
    clientChanged: (session, clientId) => voice().clientChanged(session, clientId),
    clientLeft: (session, clientId) => voice().clientLeft(session, clientId),
    voiceHeard: (session, clientId) => voice().voiceHeard(session, clientId),
    channelChanged: (session, channelId) => voice().channelChanged(session, channelId),
  }
}
