import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import { ViewReasonId } from '../../protocol/values.ts'
import { keptForConnection } from '../kept.ts'
import type { Session } from '../session.ts'
import { emitSound } from './emit.ts'
import { moveCue, type SoundedMove } from './move-cue.ts'

const { Moved, ChannelKick } = ViewReasonId

/** The server's reports of the last moves come after its answers. */
const FLUSH_AFTER_MS = 1_550

type BulkMove = { isMoving: boolean; moves: SoundedMove[]; flushTimer?: NodeJS.Timeout }

const bulkMoveOf = keptForConnection<BulkMove>((_, signal) => {
  const bulk: BulkMove = { isMoving: false, moves: [] }
  signal.addEventListener('abort', () => clearTimeout(bulk.flushTimer))
  return bulk
})

/** Many people moved at once make one sound. */
export function beginBulkClientMoveSound(session: Session): void {
  const bulk = bulkMoveOf(session)
  clearTimeout(bulk.flushTimer)
  Object.assign(bulk, { isMoving: true, moves: [], flushTimer: undefined })
}

export function scheduleBulkMoveSoundFlush(session: Session): void {
  const bulk = bulkMoveOf(session)
  clearTimeout(bulk.flushTimer)
  bulk.isMoving = false
  bulk.flushTimer = setTimeout(() => {
    const cue = bulkMoveCue(bulk.moves)
    Object.assign(bulk, { moves: [], flushTimer: undefined })
    if (cue) emitSound(session, cue)
  }, FLUSH_AFTER_MS)
}

/** Answers whether the move belongs to many, which make their sound together. */
export function joinsBulkMove(session: Session, move: SoundedMove): boolean {
  const bulk = bulkMoveOf(session)
  if (!bulk.isMoving && !bulk.flushTimer) return false
  bulk.moves.push(move)
  if (!bulk.isMoving) scheduleBulkMoveSoundFlush(session)
  return true
}

function bulkMoveCue(moves: SoundedMove[]): SoundEventKey | undefined {
  const reasons = moves.map(({ reasonId }) => reasonId)
  const reasonId = reasons.includes(Moved) ? Moved : reasons[0]
  if (reasonId === undefined || reasonId === ChannelKick) return undefined
  return moveCue({
    reasonId,
    selfMoved: moves.some(({ selfMoved }) => selfMoved),
    toOwn: moves.some(({ toOwn }) => toOwn),
    fromOwn: moves.some(({ fromOwn }) => fromOwn),
  })
}
