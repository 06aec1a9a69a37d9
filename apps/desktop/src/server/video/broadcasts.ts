import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { changeVisualState } from '../../session/clients/visual-state.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { keepViewersOf } from './viewers.ts'

const FLUSH_AFTER_MS = 40
const FLUSH_EMPTY_AFTER_MS = 80
/** A list may have an empty row at its end, which comes late. */
const LATE_ROW_WITHIN_MS = 300
const VERIFY_AFTER_MS = 400
const VERIFY_QUIET_MS = 1_500
const VERIFY_QUIET_AFTERWARDS_MS = 500
/** Nobody shares more than a camera and a screen, and no channel has so many people. */
const MOST_BROADCASTS = 2_000

type Broadcasts = Map<string, VideoBroadcastEntry>

/** The pictures in the own channel. The server lists all of them anew, row by row. */
const listOf = keptForConnection((session, signal) => {
  const list = {
    entries: new Map() as Broadcasts,
    /** The list that is arriving. */
    gathered: null as Broadcasts | null,
    flush: undefined as NodeJS.Timeout | undefined,
    filledAt: Number.NEGATIVE_INFINITY,
    verify: undefined as NodeJS.Timeout | undefined,
    quietUntil: Number.NEGATIVE_INFINITY,
  }
  signal.addEventListener('abort', () => {
    clearTimeout(list.flush)
    clearTimeout(list.verify)
    session.broadcast('media.broadcastsChanged', [])
  })
  return list
})
type List = ReturnType<typeof listOf>

export function listVideoBroadcasts(session: Session): VideoBroadcastEntry[] {
  const { clientMap } = session.model
  return listOf(session)
    .entries.values()
    .map((entry) => ({ ...entry, nickname: clientMap.get(entry.clientId)?.nickname }))
    .toArray()
}

/** The answer is a new list. Servers without pictures have none. */
export async function refreshVideoBroadcasts({ model }: Session): Promise<void> {
  if (model.state === 'connected') await model.client?.execCommand('requeststreaminfo').catch(() => {})
}

/** Takes one row of the server's list. One without a picture says that there are none, or ends the list. */
export function captureBroadcastVideo(session: Session, row: NotifyRow): void {
  const list = listOf(session)
  const entry = readEntry(row)
  if (entry) {
    list.gathered ??= new Map()
    if (list.gathered.size < MOST_BROADCASTS) list.gathered.set(keyOf(entry), entry)
    flushAfter(session, list, FLUSH_AFTER_MS)
  } else if (list.gathered?.size) {
    return
  } else if (performance.now() - list.filledAt < LATE_ROW_WITHIN_MS) {
    verifySoon(session, list)
  } else {
    list.gathered ??= new Map()
    flushAfter(session, list, FLUSH_EMPTY_AFTER_MS)
  }
}

/** The server does not list them anew when somebody leaves. */
export function dropVideoBroadcasts(session: Session, isGone: (entry: VideoBroadcastEntry) => boolean): void {
  const { entries, gathered } = listOf(session)
  // The list that is arriving may be older than the news.
  for (const [key, entry] of gathered ?? []) if (isGone(entry)) gathered!.delete(key)
  const left = new Map(entries.entries().filter(([, entry]) => !isGone(entry)))
  if (left.size < entries.size) replaceEntries(session, left)
}

/** What was on its way belongs to the channel that people have left. */
export function leaveVideoBroadcasts(session: Session): void {
  const list = listOf(session)
  clearTimeout(list.flush)
  list.gathered = null
  list.filledAt = Number.NEGATIVE_INFINITY
  dropVideoBroadcasts(session, () => true)
  void refreshVideoBroadcasts(session)
}

function flushAfter(session: Session, list: List, delayMs: number): void {
  clearTimeout(list.flush)
  list.flush = setTimeout(() => {
    const { gathered } = list
    if (!gathered) return
    list.gathered = null
    if (gathered.size > 0) {
      list.filledAt = performance.now()
      clearTimeout(list.verify)
      list.verify = undefined
    }
    replaceEntries(session, gathered)
    keepViewersOf(session, gathered)
  }, delayMs)
}

/** The row that seemed late may have said that all pictures have ended. */
function verifySoon(session: Session, list: List): void {
  if (list.verify || performance.now() < list.quietUntil) return
  list.verify = setTimeout(async () => {
    list.verify = undefined
    list.quietUntil = performance.now() + VERIFY_QUIET_MS
    await refreshVideoBroadcasts(session)
    list.quietUntil = Math.max(list.quietUntil, performance.now() + VERIFY_QUIET_AFTERWARDS_MS)
  }, VERIFY_AFTER_MS)
}

function replaceEntries(session: Session, entries: Broadcasts): void {
  const list = listOf(session)
  const concerned = new Set([...list.entries.values(), ...entries.values()].map(({ clientId }) => clientId))
  list.entries = entries
  const changed = [...concerned].filter((clientId) =>
    changeVisualState(session.model, clientId, {
      cameraLive: entries.has(`${clientId}:0`),
      screenLive: entries.has(`${clientId}:1`),
    }),
  )
  if (changed.length > 0) session.service.requestTreeRebuild()
  session.broadcast('media.broadcastsChanged', listVideoBroadcasts(session))
}

const keyOf = ({ clientId, type }: VideoBroadcastEntry) => `${clientId}:${type}`

function readEntry({ sclid, bt, bid, streamid }: NotifyRow): VideoBroadcastEntry | undefined {
  const clientId = parseInteger(sclid, 0)
  const type = parseInteger(bt, -1)
  const broadcastId = parseInteger(bid ?? streamid, 0)
  if (clientId <= 0 || broadcastId <= 0 || (type !== 0 && type !== 1)) return undefined
  return { clientId, broadcastId, type }
}
