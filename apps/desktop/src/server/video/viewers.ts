import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

const MOST_STREAMS = 50
const MOST_VIEWERS = 2_000

/** Who watches own pictures. */
const viewersOf = keptForConnection((session, signal) => {
  signal.addEventListener('abort', () =>
    session.broadcast('connection.ownStreamViewersChanged', { viewers: [] }),
  )
  return {
    /** By the streams' ids, and in each by the clients' ids, the nicknames. */
    streams: new Map<string, Map<number, string>>(),
    /** The streams that the server has named as ours. */
    own: new Set<string>(),
  }
})

export function viewerJoined(session: Session, { streamid = '', clid, clname }: NotifyRow): void {
  const { streams } = viewersOf(session)
  const streamId = streamid.trim()
  const clientId = parseInteger(clid, 0)
  if (!streamId || clientId <= 0) return
  const viewers = streams.get(streamId) ?? new Map<number, string>()
  if (viewers.size >= MOST_VIEWERS || (viewers.size === 0 && streams.size >= MOST_STREAMS)) return
  viewers.set(clientId, clname || `Client ${clientId}`)
  streams.set(streamId, viewers)
  tellViewers(session)
}

export function viewerLeft(session: Session, { streamid = '', clid }: NotifyRow): void {
  const { streams } = viewersOf(session)
  const viewers = streams.get(streamid.trim())
  viewers?.delete(parseInteger(clid, 0))
  if (viewers?.size === 0) streams.delete(streamid.trim())
  tellViewers(session)
}

/** The next one with this id may watch nothing. */
export function forgetViewer(session: Session, clientId: number): void {
  const streams = [...viewersOf(session).streams.values()]
  if (streams.filter((viewers) => viewers.delete(clientId)).length > 0) tellViewers(session)
}

export function captureOwnRtcStreamAssignment(session: Session, { sclid, streamid = '' }: NotifyRow): void {
  const { own } = viewersOf(session)
  const streamId = streamid.trim()
  if (!streamId || parseInteger(sclid, 0) !== session.service.ownClientId()) return
  own.add(streamId)
  // Each share has a new id, and an evening has many.
  if (own.size > MOST_STREAMS) own.delete(own.values().next().value!)
  tellViewers(session)
}

export const isOwnStream = (session: Session, streamId = ''): boolean =>
  viewersOf(session).own.has(streamId.trim())

/** The channel's new list tells which own pictures are still there. */
export function keepViewersOf(session: Session, broadcasts: Map<string, VideoBroadcastEntry>): void {
  const { streams, own } = viewersOf(session)
  const ownClientId = session.service.ownClientId()
  const ownIds = new Set(
    broadcasts
      .values()
      .filter(({ clientId }) => clientId === ownClientId)
      .map(({ broadcastId }) => String(broadcastId)),
  )
  if (ownIds.size === 0) own.clear()
  for (const streamId of streams.keys()) if (!ownIds.has(streamId)) streams.delete(streamId)
  tellViewers(session)
}

function tellViewers(session: Session): void {
  const { streams, own } = viewersOf(session)
  const all = new Map([...own].flatMap((streamId) => [...(streams.get(streamId) ?? [])]))
  const viewers = [...all].map(([clientId, nickname]) => ({ clientId, nickname }))
  session.broadcast('connection.ownStreamViewersChanged', { viewers })
}
