import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import { ViewReasonId } from '../../protocol/values.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import type { SoundedMove } from '../operations.ts'
import { moveCue } from './move-cue.ts'

const { Moved, ChannelKick } = ViewReasonId

/** The server's reports of the last moves come after its answers. */
const FLUSH_AFTER_MS = 1_550

/** Many people moved at once make one sound. */
export function createBulkMoveSounds({ service }: SessionCore) {
  let isMoving = false
  let moves: SoundedMove[] = []
  let flushTimer: NodeJS.Timeout | undefined

  function reset(): void {
    clearTimeout(flushTimer)
    flushTimer = undefined
    isMoving = false
    moves = []
  }

  function flush(): void {
    const cue = bulkMoveCue(moves)
    reset()
    if (cue) service.emitSound(cue)
  }

  return {
    beginBulkClientMoveSound() {
      reset()
      isMoving = true
    },
    scheduleBulkMoveSoundFlush() {
      isMoving = false
      clearTimeout(flushTimer)
      flushTimer = setTimeout(flush, FLUSH_AFTER_MS)
    },
    isBulkMoveSoundSuppressed: () => isMoving || flushTimer !== undefined,
    noteBulkMove(move) {
      moves.push(move)
      if (!isMoving) service.scheduleBulkMoveSoundFlush()
    },
    reset,
  } satisfies SessionPart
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
