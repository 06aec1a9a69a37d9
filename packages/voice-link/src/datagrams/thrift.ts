/** Wi-Fi is late now and then, and a queue all the time: the quickest of the last reports tells them apart. */
const REPORTS = 5
const QUEUE_MS = 100
/** No server is farther away. What takes longer from the beginning waits already. */
const LONGEST_WAY_MS = 300
/** An hour later, the way may be another one. */
const LONGER_PER_REPORT_MS = 0.1
const LESS_AFTER_MS = 500
/** A queue that gets shorter needs only time. */
const SHORTER = 0.8
/** Most lines are as weak as before, and each try is heard: the next one waits twice as long. */
const MORE_AFTER_MS = { first: 30_000, longest: 240_000 }

/** How large speech is, as a share of its usual size, and whether anything is said again. */
const STEPS = [
  { speechSize: 1, repeats: true },
  { speechSize: 1 / 2, repeats: false },
  { speechSize: 1 / 4, repeats: false },
] as const

/**
 * What is more than a line carries waits in front of it, and from then on everything comes late. So while round trips
 * show such a queue less goes out, step by step, and more again after a while without any.
 */
export function createThrift() {
  let roundTrips: number[] = []
  let shortestMs = LONGEST_WAY_MS
  let step = 0
  let last = { queueMs: 0, at: Number.NEGATIVE_INFINITY }
  let moreAfterMs = MORE_AFTER_MS.first

  return {
    get speechSize() {
      return STEPS[step]!.speechSize
    },
    /** Whether anything may be said again. That alone fills a weak line within a moment, so one late report ends it. */
    get repeats() {
      return STEPS[step]!.repeats && (roundTrips[0] ?? 0) - shortestMs <= QUEUE_MS
    },

    reported(roundTripMs: number, now: number): void {
      roundTrips = [roundTripMs, ...roundTrips].slice(0, REPORTS)
      const quickestMs = Math.min(...roundTrips)
      shortestMs = Math.min(shortestMs + LONGER_PER_REPORT_MS, quickestMs)
      const queueMs = quickestMs - shortestMs
      const sinceMs = now - last.at
      if (queueMs > QUEUE_MS && sinceMs > LESS_AFTER_MS) {
        if (queueMs > last.queueMs * SHORTER) step = Math.min(step + 1, STEPS.length - 1)
        last = { queueMs, at: now }
      } else if (step > 0 && sinceMs > moreAfterMs) {
        step -= 1
        last = { queueMs, at: now }
        moreAfterMs = Math.min(2 * moreAfterMs, MORE_AFTER_MS.longest)
      }
    },
  }
}
