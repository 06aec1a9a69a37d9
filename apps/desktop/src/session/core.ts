import type { EventChannel, EventSource } from '@brondal/shared/messages/index.ts'
import type { SessionModel } from './model.ts'
import type { TeamSpeakConnectionService } from './operations.ts'

/** Sends one event of the session to the pages; the registry adds the id of its tab. */
export type SessionBroadcast = <Channel extends EventChannel>(
  event: Channel,
  payload: EventSource<Channel>,
) => void

/**
 * What every subject of a session is built on. A subject keeps its own fields and timers, and reaches another
 * subject only through `service`, so that a test can put something else in its place.
 */
export type SessionCore = {
  model: SessionModel
  broadcast: SessionBroadcast
  service: TeamSpeakConnectionService
}

/** A subject forgets with `reset` what belongs to one connection, its timers included. */
export type Resettable = { reset?(): void }
