import type { EventChannel, EventSource } from '@brondal/shared/messages/index.ts'
import type { Followers } from './followers.ts'
import type { SessionModel } from './model.ts'
import type { TeamSpeakConnectionService } from './operations.ts'

/** Sends one event of the session to the pages; the registry adds the id of its tab. */
export type SessionBroadcast = <Channel extends EventChannel>(
  event: Channel,
  payload: EventSource<Channel>,
) => void

/**
 * One server tab's session: what it knows, and what it can do. It outlives many connections.
 *
 * The session's own subjects keep their fields and timers to themselves, and reach each other only through `service`,
 * so that a test can put something else in its place. What people do on a server are functions on a session.
 */
export type Session = {
  /** The id of its tab. */
  connectionId: string
  model: SessionModel
  broadcast: SessionBroadcast
  service: TeamSpeakConnectionService
  followers: Followers
}

/** A subject forgets with `reset` what belongs to one connection, its timers included. */
export type Resettable = { reset?(): void }
