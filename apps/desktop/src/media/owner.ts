/*
 * Keeps one window in charge of each connection's RTC session and routes the server's RTC messages
 * to it. A claim records the window's page id in a registry kept for the application, and later
 * calls are checked against that record. Joined broadcasts are noted per page as well, so that a
 * page that goes away can be tidied up on its behalf. The listeners for that are attached by the
 * first claim, so a window has to claim before its joins are noted.
 */
import { codedError, RTC_NOT_OWNER_ERROR } from '@brondal/shared/errors/error-codes.ts'
import type { VideoBroadcastJoin } from '@brondal/shared/video/records.ts'
import { BrowserWindow } from '@brondal/shell/index.ts'
import { keptForApplication } from '../application/kept.ts'
import { RtcOwnerRegistry } from '../connections/rtc-owners.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import { stopOwnBroadcasts } from '../server/video/own-broadcasts.ts'
import { leaveVideoBroadcast, resetRtcSession } from '../server/video/rtc.ts'
import type { Session } from '../session/session.ts'
import type { AppServices, ServerCall } from '../session/subject.ts'
import { broadcast, sendToWindow } from '../windows/broadcast.ts'

type Caller = Pick<ServerCall, 'window' | 'application'> & { session: Session }

type RtcEvent =
  | 'media.rtcDescriptionReceived'
  | 'media.rtcIceCandidateReceived'
  | 'media.rtcStreamAssigned'
  | 'media.rtcStreamStateChanged'

const ownersOf = keptForApplication(() => new RtcOwnerRegistry())

/** From now on, the calling window has the tab's connection for pictures. Fails while another one has it. */
export function claimRtc(caller: Caller, operation: string): void {
  const { window, application, session } = caller
  const { connectionId } = session
  assertRtcOwner(caller, operation)
  // A repeated claim stops here, so one period of ownership adds one abort listener. A caller
  // without a window passes, but owns nothing.
  if (!window || ownersOf(application).ownerOf(connectionId) !== undefined) return
  ownersOf(application).claim(connectionId, window.webContents.id)
  // When the connection's signal aborts, the entry goes too, and the registry keeps no owner for a
  // connection that has ended.
  session.model.connection.signal.addEventListener('abort', () => releaseRtc(caller), { once: true })
  cleanUpAfter(window, application)
}

/** Fails while another window has it. */
export function assertRtcOwner({ window, application, session }: Caller, operation: string): void {
  const { connectionId } = session
  if (!window || ownersOf(application).isAllowed(connectionId, window.webContents.id)) return
  const whose = `the RTC session of connection ${connectionId} is owned by another window`
  throw codedError(RTC_NOT_OWNER_ERROR, `: ${operation} rejected — ${whose}`)
}

/**
 * Does not look at who calls. Whoever acts for a page has to go through assertRtcOwner first.
 */
export function releaseRtc({ application, session }: Omit<Caller, 'window'>): void {
  ownersOf(application).forgetConnection(session.connectionId)
}

/** The window watches a picture, until it leaves or is gone. */
export function noteJoin({ window, application, session }: Caller, picture: VideoBroadcastJoin): void {
  const { connectionId } = session
  if (window) ownersOf(application).noteJoin(window.webContents.id, { ...picture, connectionId })
}

export function noteLeave({ window, application, session }: Caller, picture: VideoBroadcastJoin): void {
  const { connectionId } = session
  if (window) ownersOf(application).noteLeave(window.webContents.id, { ...picture, connectionId })
}

/**
 * What the server tells about that connection, in its own words. Without an owner, each page sees for itself whether it
 * is meant.
 */
export function tellRtcOwner(application: AppServices, event: RtcEvent) {
  // The owner is looked up for every event, so a handler made once follows later claims and
  // releases. No window matches an undefined owner, so the event then goes to all pages, as it
  // does when the owner's window is gone.
  return ({ connectionId }: Session, row: NotifyRow) => {
    const owner = ownersOf(application).ownerOf(connectionId)
    const window = BrowserWindow.getAllWindows().find(({ webContents }) => webContents.id === owner)
    if (window) sendToWindow(window, event, { ...row, connectionId })
    else broadcast(event, { ...row, connectionId })
  }
}

/**
 * A window that owns sessions on several connections still gets one set of listeners. Weak, so
 * that this set keeps no closed window in memory.
 */
const followed = new WeakSet<BrowserWindow>()

/** A page that closes, crashes or loads anew says nothing to the server. */
function cleanUpAfter(window: BrowserWindow, application: AppServices): void {
  if (followed.has(window)) return
  followed.add(window)
  const { webContents } = window
  const cleanUp = () => void forgetPage(webContents.id, application)
  for (const end of ['did-start-loading', 'render-process-gone', 'destroyed'] as const)
    webContents.on(end, cleanUp)
}

async function forgetPage(pageId: number, application: AppServices): Promise<void> {
  const owners = ownersOf(application)
  const joins = owners.takeJoins(pageId)
  const owned = owners.ownedBy(pageId)
  if (joins.length + owned.length === 0) return
  console.info(
    `[rtc] renderer ${pageId} gone — leaving ${joins.length} broadcast(s), releasing ${owned.length} RTC session(s)`,
  )
  // Both kinds of farewell start before the first await, and ownership is dropped in the same
  // turn. A page that loads anew can therefore claim without waiting for the server's answers.
  const ends = [
    ...joins.map((join) => endIn(join.connectionId, (session) => leaveVideoBroadcast(session, join))),
    ...owned.map((connectionId) => endIn(connectionId, endRtcSession)),
  ]
  for (const connectionId of owned) owners.forgetConnection(connectionId)
  // One farewell that fails does not hide the others, and nothing is left to reject: cleanUp
  // ignores this promise.
  await Promise.allSettled(ends)

  async function endIn(connectionId: string, end: (session: Session) => Promise<void>) {
    // The session may have ended by now, and then there is nobody to tell.
    const session = application.connection.trySession(connectionId)
    if (session) await end(session)
  }
}

/** A server may keep pictures for a page that only connects anew. This one has forgotten them. */
async function endRtcSession(session: Session): Promise<void> {
  await Promise.all([stopOwnBroadcasts(session), resetRtcSession(session)])
}
