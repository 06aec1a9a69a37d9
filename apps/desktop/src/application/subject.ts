import type {
  HeardPayload,
  RequestChannel,
  RequestPayload,
  RequestReply,
  SendChannel,
  ServerRequestChannel,
} from '@brondal/shared/messages/index.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import type { Asker } from '../windows/asker.ts'
import type { DialogTable } from '../windows/dialog.ts'
import type { Application } from './application.ts'

/** The program as its subjects find it. Those that know servers find these as well (`session/subject.ts`). */
export type Program = Application & { windows: AppWindows }

/**
 * One thing that people can do, with all that it needs. What it keeps for the whole program begins by itself, with
 * `keptForApplication`. One that knows servers is a `ServerSubject`.
 */
export type Subject = SubjectOf<Program, RequestHandlers>

export type SubjectOf<Found extends Program, Handlers> = {
  requests?: Handlers
  /** Its windows, by the requests that open them. */
  windows?: DialogTable
  /** What runs by itself: it begins once people see the main window, and the signal ends it. */
  started?(application: Found, signal: AbortSignal): unknown
  /**
   * What people are asked before the program ends, above the main window. With false they stay. Later subjects are
   * asked only if they go.
   */
  beforeEnd?(application: Found, window: BrowserWindow): Promise<boolean>
}

/** What answers the requests of the pages, by their names. The payloads are checked before. */
export type RequestHandlers<Asked extends Call = Call, AskedOfServer extends Asked = Asked> = {
  [Channel in RequestChannel]?: (
    payload: RequestPayload<Channel>,
    call: Channel extends ServerRequestChannel ? AskedOfServer : Asked,
  ) => RequestReply<Channel> | Promise<RequestReply<Channel>>
} & {
  /** Of these, a page waits for no answer. */
  [Channel in SendChannel]?: (payload: HeardPayload<Channel>, call: Pick<Asked, 'application'>) => void
}

export type Call = Asker & {
  /** The payload as it came, without the defaults of its record. It has passed the check. */
  sent: unknown
  application: Program
}
