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
import type { AppWindows } from '../windows/app-windows.ts'

/** One thing that people can do: the requests that it answers, and what it follows on every server. */
export type Subject = SessionFollower & { requests?: RequestHandlers }

/** What answers the requests of the pages, by their names. The payloads are checked before. */
export type RequestHandlers = {
  [Channel in RequestChannel]?: (
    payload: RequestPayload<Channel>,
    call: Channel extends ServerRequestChannel ? Call & { session: Session } : Call,
  ) => RequestReply<Channel> | Promise<RequestReply<Channel>>
} & {
  /** Of these, a page waits for no answer. */
  [Channel in SendChannel]?: (payload: HeardPayload<Channel>, call: Pick<Call, 'services'>) => void
}

export type Call = {
  /** Of the server tab that the page shows. Null without one, or when it has gone. */
  session: Session | null
  /** Of the tab that the page shows, even when it has gone: what was meant for it must not reach the next one. */
  connectionId?: string
  /** Whose request it is. */
  window: BrowserWindow
  /** The payload as it came, without the defaults of its record. It has passed the check. */
  sent: unknown
  services: AppServices
  windows: AppWindows
}
