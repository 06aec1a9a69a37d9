import { createWindow } from './window.ts'

const STEP_MS = 20
/** Nobody wants to hear what was said so long ago. */
const TOO_LATE_MS = 500
const CLOCKS_DIFFER_BY = 0.001
/** Counts begin again after 65,535. Steps don't. */
const COUNTS = 0x10000
const REMEMBERED = 256
/** The line is followed slowly: what comes late now and then was not said later. */
const FOLLOW = 0.02
const NEW_PACE_MS = { after: 200, within: 1000 }

/**
 * Answers how late a frame is, by its count and in milliseconds, against the usual way of this speaker. Undefined for
 * one that has come before, by whichever road, or that waited too long: after a dead spell the stream brings it all.
 */
export function createLateness(): (count: number, now: number) => number | undefined {
  let isNew = createWindow(REMEMBERED)
  let usual: { step: number; at: number } | undefined
  let late: { byMs: number; at: number } | undefined

  /** Old speech comes faster than anybody speaks. Who keeps their pace has begun to count anew. */
  function keepsPace(lateMs: number, now: number): boolean {
    if (!late || now - late.at > NEW_PACE_MS.within) late = { byMs: lateMs, at: now }
    const forMs = now - late.at
    return forMs > NEW_PACE_MS.after && late.byMs - lateMs < forMs / 2
  }

  return (count, now) => {
    usual ??= { step: COUNTS + count, at: now }
    const due = usual.step + (now - usual.at) / STEP_MS
    const nearest = Math.round(due)
    let step = nearest + (((count - nearest + COUNTS / 2) & (COUNTS - 1)) - COUNTS / 2)
    let lateMs = (due - step) * STEP_MS
    if (lateMs > TOO_LATE_MS + (now - usual.at) * CLOCKS_DIFFER_BY) {
      if (!keepsPace(lateMs, now)) return undefined
      isNew = createWindow(REMEMBERED)
      step = COUNTS + count
      lateMs = 0
    }
    late = undefined
    if (!isNew(step)) return undefined
    // After hours of silence the clocks may be seconds apart.
    usual = { step, at: lateMs > TOO_LATE_MS ? now : now - lateMs * (1 - FOLLOW) }
    return lateMs
  }
}
