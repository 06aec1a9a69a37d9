import type { HeardFrame } from '../messages.ts'
import type { VoiceCounters } from '../voice-counters.ts'

export const FRAME_MS = 20
/** Half a second: nobody wants to hear what is older. */
const MAX_FRAMES = 25
/** After as many lost frames somebody begins anew: so much cannot be guessed. */
const MAX_LOST_FRAMES = 5
/** Within it a count tells which frame was first, beyond it somebody counts anew. */
const ORDER_FRAMES = 50

type Waiting = { frame: HeardFrame; arrivedAt: number }

/**
 * What somebody has said and nobody has heard yet. The network brings it at odd moments: each run of speech waits a
 * little at its beginning, and then goes on steadily.
 */
export function createJitterBuffer(counted: (what: keyof VoiceCounters) => void) {
  const waiting: Waiting[] = []
  let latencyMs = MAX_FRAMES * FRAME_MS
  /** The count whose turn it is. */
  let due = 0
  let isRunning = false
  let takenAt = -Infinity
  /** How much longer than the latency frames wait, smoothed. */
  let excessMs = 0

  function put(frame: HeardFrame, now: number): void {
    const lateFrames = stepsFrom(frame.count, due)
    if (lateFrames > 0 && lateFrames < ORDER_FRAMES && now - takenAt < ORDER_FRAMES * FRAME_MS) {
      counted('late')
      return
    }
    let at = waiting.length
    while (at > 0 && isBefore(frame, waiting[at - 1]!.frame)) at -= 1
    if (at > 0 && isSame(frame, waiting[at - 1]!.frame)) return
    if (at < waiting.length) counted('reorder')
    waiting.splice(at, 0, { frame, arrivedAt: now })
    if (waiting.length > MAX_FRAMES) catchUp()
  }

  /** Leaves out what is too old, in one piece: many small gaps would be worse. */
  function catchUp(): void {
    const kept = Math.floor(latencyMs / FRAME_MS)
    waiting.splice(0, waiting.length - kept)
    if (!isRunning) return
    due = waiting[0]!.frame.count
    excessMs = 0
    counted('resync')
  }

  return {
    put,

    setLatency(ms: number): void {
      latencyMs = ms
    },

    isEmpty: () => waiting.length === 0,

    /** What comes next begins a new run. */
    endRun(): void {
      isRunning = false
    },

    clear(): void {
      waiting.length = 0
      isRunning = false
    },

    /** Whether the next run has waited long enough. After a silence of the network it is all there at once. */
    isReady(now: number): boolean {
      // The end of something that nobody has heard.
      while (waiting[0]?.frame.data.length === 0) waiting.shift()
      const first = waiting[0]
      if (!first) return false
      const heldMs = stepsFrom(first.frame.count, waiting.at(-1)!.frame.count) * FRAME_MS
      return now - first.arrivedAt >= latencyMs || heldMs >= latencyMs
    },

    /**
     * The next frame of the run, or why there is none: it got `lost`, those to come are `missing` as yet, or the run is
     * `over`.
     */
    take(now: number): HeardFrame | 'lost' | 'missing' | 'over' {
      const first = waiting[0]
      if (!first) return 'missing'
      const { frame, arrivedAt } = first
      const waitedMs = now - arrivedAt
      if (!isRunning) {
        isRunning = true
        due = frame.count
        excessMs = waitedMs - latencyMs
      }
      takenAt = now

      const lostFrames = stepsFrom(due, frame.count)
      if (lostFrames < 0 || lostFrames > MAX_LOST_FRAMES) {
        isRunning = false
        counted('resync')
        return 'over'
      }
      if (lostFrames === 0 && frame.data.length === 0) {
        waiting.shift()
        isRunning = false
        return 'over'
      }
      due = (due + 1) & 0xffff
      if (lostFrames > 0) {
        counted('lost')
        return 'lost'
      }
      waiting.shift()
      excessMs += (waitedMs - latencyMs - excessMs) / 50
      return frame
    },

    /** The frame after one that was lost, if it is there. */
    next: (): HeardFrame | undefined => (waiting[0]?.frame.count === due ? waiting[0].frame : undefined),

    /** How much longer than the latency frames have been waiting lately: sound cards' clocks differ. */
    excessMs: () => excessMs,
  }
}

/** Counts begin again after 65,535. */
function stepsFrom(from: number, to: number): number {
  return ((to - from + 0x8000) & 0xffff) - 0x8000
}

function isBefore(frame: HeardFrame, other: HeardFrame): boolean {
  const steps = stepsFrom(frame.count, other.count)
  return steps > 0 && steps < ORDER_FRAMES
}

function isSame(frame: HeardFrame, other: HeardFrame): boolean {
  return frame.count === other.count && frame.data.length > 0 === other.data.length > 0
}
