import type { HeardFrame } from '../messages.ts'
import type { VoiceCounters } from '../voice-counters.ts'
import { createArrivals } from './arrivals.ts'

export const FRAME_MS = 20
/** Half a second: nobody wants to hear what is older. */
const MAX_FRAMES = 25
/** After as many lost frames somebody begins anew: so much cannot be guessed. */
const MAX_LOST_FRAMES = 5
/** Within it a count tells which frame was first, beyond it somebody counts anew. */
const ORDER_FRAMES = 50

/** Steps are counts that never begin again. */
type Waiting = { frame: HeardFrame; step: number }

/**
 * What somebody has said and nobody has heard yet. The network brings it at odd moments: each run of speech waits a
 * little at its beginning, and then goes on steadily.
 */
export function createJitterBuffer(counted: (what: keyof VoiceCounters) => void) {
  const waiting: Waiting[] = []
  const arrivals = createArrivals()
  const stepOf = createSteps()
  let chosenLatencyMs: number | null = null
  /** The step whose turn it is. */
  let due = 0
  let isRunning = false
  /** While nothing came, since the last frame. */
  let guessedFrames = 0
  /** How much longer than the latency frames wait, smoothed. */
  let excessMs = 0

  const latencyMs = () => chosenLatencyMs ?? arrivals.latencyMs()
  const excessMsAt = (now: number) => arrivals.waitedMs(due * FRAME_MS, now) - latencyMs()

  /** Leaves out what is too old, in one piece: many small gaps would be worse. */
  function catchUp(): void {
    const kept = Math.max(1, Math.floor(latencyMs() / FRAME_MS))
    waiting.splice(0, waiting.length - kept)
    if (!isRunning) return
    due = waiting[0]!.step
    excessMs = 0
    counted('resync')
  }

  return {
    put(frame: HeardFrame, now: number): void {
      const step = stepOf(frame.count, now)
      if (frame.data.length === 0) arrivals.endRun()
      else arrivals.note(frame.road, step * FRAME_MS, now)
      if (step < due) {
        counted('late')
        return
      }
      const at = waiting.findLastIndex((one) => one.step <= step) + 1
      if (at < waiting.length) counted('reorder')
      waiting.splice(at, 0, { frame, step })
      if (waiting.length > MAX_FRAMES) catchUp()
    },

    /** Null adapts it to how the frames arrive. */
    setLatency(ms: number | null): void {
      chosenLatencyMs = ms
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
      return !!first && arrivals.waitedMs(first.step * FRAME_MS, now) >= latencyMs()
    },

    /**
     * The next frame of the run, or why there is none: it got `lost`, those to come are `missing` as yet, or the run is
     * `over`.
     */
    take(now: number): HeardFrame | 'lost' | 'missing' | 'over' {
      const first = waiting[0]
      if (!first) {
        guessedFrames += 1
        return 'missing'
      }
      const { frame, step } = first
      if (!isRunning) {
        isRunning = true
        due = step
        excessMs = excessMsAt(now)
      }
      // What was guessed while nothing came stands for as many of the lost ones.
      for (; guessedFrames > 0 && due < step; guessedFrames -= 1) {
        due += 1
        counted('lost')
      }
      guessedFrames = 0

      if (step - due > MAX_LOST_FRAMES) {
        isRunning = false
        counted('resync')
        return 'over'
      }
      if (step > due) {
        due += 1
        counted('lost')
        return 'lost'
      }
      waiting.shift()
      if (frame.data.length === 0) {
        isRunning = false
        return 'over'
      }
      const excess = excessMsAt(now)
      // Too short a wait is a gap, so that counts at once.
      excessMs = Math.min(excess, excessMs + (excess - excessMs) / 25)
      due += 1
      return frame
    },

    /** The frame after one that was lost, if it is there. */
    next: (): HeardFrame | undefined => (waiting[0]?.step === due ? waiting[0].frame : undefined),

    /** How much longer than the latency frames have been waiting lately: sound cards' clocks differ. */
    excessMs: () => excessMs,
  }
}

/** Counts begin again after 65,535, and with another microphone anywhere. */
function createSteps(): (count: number, now: number) => number {
  let latest = { step: 0, count: 0, at: -Infinity }
  return (count, now) => {
    const steps = ((count - latest.count + 0x8000) & 0xffff) - 0x8000
    const isRecent = now - latest.at < ORDER_FRAMES * FRAME_MS
    if (isRecent && steps <= 0 && steps > -ORDER_FRAMES) return latest.step + steps
    latest = { step: latest.step + Math.max(1, steps), count, at: now }
    return latest.step
  }
}
