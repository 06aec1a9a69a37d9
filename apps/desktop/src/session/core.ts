import type { Followers } from './followers.ts'
import type { TeamSpeakConnectionService } from './operations.ts'
import type { Session } from './session.ts'

/**
 * A session as its own parts see it. They keep their fields and timers to themselves, and reach each other only through
 * `service`, so that a test can put something else in its place.
 */
export type SessionCore = Session & { service: TeamSpeakConnectionService; followers: Followers }

/** A part forgets with `reset` what belongs to one connection, its timers included. */
export type Resettable = { reset?(): void }

/** What one part adds to the service. */
export type SessionPart = Partial<TeamSpeakConnectionService> & Resettable
