import type {
  HeardPayload,
  RequestChannel,
  RequestPayload,
  RequestReply,
  SendChannel,
  ServerRequestChannel,
} from '@brondal/shared/messages/index.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { AppServices } from '../services/app-services.ts'
import type { SessionFollower } from '../session/followers.ts'
import type { Session } from '../session/session.ts'
import type { Asker } from '../windows/asker.ts'
import type { DialogTable } from '../windows/dialog.ts'

/**
 * One thing that people can do, with all that it needs. What it follows on every server stands beside these. What it
 * keeps for the whole program begins by itself, with `keptForApplication`.
 */
export type Subject = SessionFollower & {
  requests?: RequestHandlers
  /** Its windows, by the requests that open them. */
  windows?: DialogTable
  /** The same as what it follows on every server, for a subject that needs the program for that. */
  follow?(application: AppServices): SessionFollower
  /** What runs by itself: it begins once people see the main window, and the signal ends it. */
  started?(application: AppServices, signal: AbortSignal): unknown
  /**
   * What people are asked before the program ends, above the main window. With false they stay. Later subjects are
   * asked only if they go.
   */
  beforeEnd?(application: AppServices, window: BrowserWindow): Promise<boolean>
}

/** What answers the requests of the pages, by their names. The payloads are checked before. */
export type RequestHandlers = {
  [Channel in RequestChannel]?: (
    payload: RequestPayload<Channel>,
    call: Channel extends ServerRequestChannel ? Call & { session: Session } : Call,
  ) => RequestReply<Channel> | Promise<RequestReply<Channel>>
} & {
  /** Of these, a page waits for no answer. */
  [Channel in SendChannel]?: (payload: HeardPayload<Channel>, call: Pick<Call, 'application'>) => void
}

export type Call = Asker & {
  /** Of the server tab that the page shows. Null without one, or when it has gone. */
  session: Session | null
  /** Of the tab that the page shows, even when it has gone: what was meant for it must not reach the next one. */
  connectionId?: string
  /** The payload as it came, without the defaults of its record. It has passed the check. */
  sent: unknown
  application: AppServices
}
