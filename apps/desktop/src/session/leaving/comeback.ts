import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, ViewReasonId } from '../../protocol/values.ts'
import { keptForTab } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'

// With each connection, people get another number. Whoever comes back after a lost line is new to the server, but goes on
// with what they did.

const { Timeout, ServerKick, Ban, ServerLeft } = ViewReasonId

/** Programs try for so long to come back. */
const RETURNS_WITHIN_MS = 300_000
const MOST_LOST = 5_000
/** Somebody can be there with a few programs at once. */
const MOST_NUMBERS = 10

const lossesOf = keptForTab(() => ({
  /** By unique id, under which numbers people were there. */
  people: new Map<string, { clientIds: Set<number>; at: number }>(),
  ownPlace: '',
}))

/** Our own line is lost. Meanwhile nobody tells who else loses theirs. */
export function noteOwnLoss(session: Session, ownChannelId: bigint | null): void {
  const { model } = session
  for (const { id, uid } of model.clientMap.values()) noteLoss(session, id, uid)
  // Whoever is still on their way back has not been anywhere else.
  if (model.serverInfo && !model.isUnsettled) lossesOf(session).ownPlace = placeOf(model, ownChannelId)
}

/** Whether people are in the same channel of the same server as before their line was lost. */
export const isInSamePlace = (session: Session): boolean =>
  lossesOf(session).ownPlace === placeOf(session.model, session.model.ownChannelId)

/** Before the model forgets who it was. */
export function tellWhoLeaves(session: Session, row: NotifyRow): void {
  const clientId = parseInteger(row.clid, 0)
  const uniqueId = session.model.clientMap.get(clientId)?.uid ?? ''
  const reasonId = parseInteger(row.reasonid, -1)
  if (reasonId === Timeout) noteLoss(session, clientId, uniqueId)
  // For other reasons, they are only out of view.
  else if (reasonId === ServerKick || reasonId === Ban || reasonId === ServerLeft)
    session.broadcast('connection.clientLeft', { clientId, uniqueId })
}

export function tellWhoIsBack(session: Session, row: NotifyRow): void {
  const clientId = parseInteger(row.clid, 0)
  const uniqueId = row.client_unique_identifier ?? ''
  const loss = lossesOf(session).people.get(uniqueId)
  // Only our own line was lost, and they are still there.
  if (!loss || loss.clientIds.delete(clientId)) return
  const [formerId] = loss.clientIds
  if (formerId === undefined || performance.now() - loss.at > RETURNS_WITHIN_MS) return
  loss.clientIds.delete(formerId)
  session.broadcast('connection.clientReturned', { clientId, uniqueId, formerId })
}

function noteLoss(session: Session, clientId: number, uniqueId: string): void {
  if (!uniqueId) return
  const { people } = lossesOf(session)
  const clientIds = [...(people.get(uniqueId)?.clientIds ?? []), clientId].slice(-MOST_NUMBERS)
  people.delete(uniqueId)
  people.set(uniqueId, { clientIds: new Set(clientIds), at: performance.now() })
  if (people.size > MOST_LOST) people.delete(people.keys().next().value!)
}

const placeOf = ({ serverInfo }: SessionModel, channelId: bigint | null) =>
  `${serverInfo?.uniqueId} ${channelId}`
