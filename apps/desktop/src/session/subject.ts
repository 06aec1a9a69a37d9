import type { Call, Program, RequestHandlers, SubjectOf } from '../application/subject.ts'
import type { SessionFollower } from './followers.ts'
import type { ServerTabs } from './server-tabs.ts'
import type { Session } from './session.ts'

/** The program with its servers. */
export type AppServices = Program & { connection: ServerTabs }

/** A subject that knows servers. What it follows on every one of them stands beside the rest. */
export type ServerSubject = SubjectOf<AppServices, ServerRequestHandlers> &
  SessionFollower & {
    /** The same as what it follows on every server, for a subject that needs the program for that. */
    follow?(application: AppServices): SessionFollower
  }

export type ServerRequestHandlers = RequestHandlers<ServerCall, ServerCall & { session: Session }>

export type ServerCall = Call & {
  /** Of the server tab that the page shows. Null without one, or when it has gone. */
  session: Session | null
  /** Of the tab that the page shows, even when it has gone: what was meant for it must not reach the next one. */
  connectionId?: string
  application: AppServices
}
