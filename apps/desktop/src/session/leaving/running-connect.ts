import { Failure } from '../../i18n/failure.ts'
import { keptForTab } from '../kept.ts'
import type { Session } from '../session.ts'

/** What a connect waits for while its protocol client is at work. */
export type Joining = {
  withForumIdentity: boolean
  failure: PromiseWithResolvers<never>
  channelList: PromiseWithResolvers<void>
}

/** The connect that runs, and what it has come to. Whoever leaves ends it, too. */
export const joiningOf = keptForTab(() => ({
  isInFlight: false,
  current: undefined as Joining | undefined,
  forumHandshakeRejected: false,
}))

export const isConnectingWithForum = (session: Session) => !!joiningOf(session).current?.withForumIdentity

/** The server's first channel list is complete: a connect waits for it. */
export function noteChannelListFinished(session: Session): void {
  joiningOf(session).current?.channelList.resolve()
}

/** Makes a connect that waits for the server fail at once. */
export function failConnect(session: Session, error: Error): void {
  joiningOf(session).current?.failure.reject(error)
}

/** Makes every connect that still runs give up, without a trace. */
export function cancelConnect(session: Session): void {
  session.model.connectGeneration += 1
  joiningOf(session).isInFlight = false
  failConnect(session, new Failure('disconnect.notice.disconnectedLog'))
}
