/** Wi-Fi is late now and then, and a queue all the time: the quickest of the last reports tells them apart. */
const REPORTS = 7
const QUEUE_MS = 100
/** After a hitch, several reports come at once and tell of the same moment. */
const TOGETHER_MS = 50
/** Where much is said again, the queue comes and goes with that: so many of the last reports tell of it. */
const WITH_REPEATS = { reports: 10, late: 4, queueMs: 60 }
/** No server is farther away. What takes longer from the beginning waits already. */
const LONGEST_WAY_MS = 350
/** An hour later, the way may be another one. */
const LONGER_PER_REPORT_MS = 0.1
const LESS_AFTER_MS = 500
/** A queue that gets shorter needs only time. */
const SHORTER = 0.9
/** Most lines are as weak as before, and each try is heard: the next one waits twice as long. */
const MORE_AFTER_MS = { first: 30_000, longest: 240_000 }

/** What is said again fills a weak line within a moment. So one late report ends it, and a rare loss isn't worth it. */
const MUCH_LOST = 0.03
/** For three frames, even when the last one is a little early. */
const WAIT_MS = 30

/**
 * How large speech is, as a share of its usual size, from which share of losses on it is said again, and how long frames
 * wait for those that go in the same datagram: the head of one is larger than a small frame.
 */
const STEPS = [
  { speechSize: 1, repeatsFrom: 0, waitMs: 0 },
  { speechSize: 1 / 2, repeatsFrom: MUCH_LOST, waitMs: 0 },
  { speechSize: 1 / 4, repeatsFrom: MUCH_LOST, waitMs: 0 },
  { speechSize: 1 / 4, repeatsFrom: MUCH_LOST, waitMs: WAIT_MS },
  { speechSize: 1 / 4, repeatsFrom: Infinity, waitMs: WAIT_MS },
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
  let reportedAt = Number.NEGATIVE_INFINITY

  function hasQueue(lostShare: number): boolean {
    const { reports, late, queueMs } = WITH_REPEATS
    const queues = roundTrips.map((ms) => ms - shortestMs)
    const comesAndGoes = step === 0 && lostShare >= MUCH_LOST
    return (
      (comesAndGoes && queues.slice(0, reports).filter((ms) => ms > queueMs).length >= late) ||
      queues.slice(0, REPORTS).every((ms) => ms > QUEUE_MS)
    )
  }

  return {
    get speechSize() {
      return STEPS[step]!.speechSize
    },
    get waitMs() {
      return STEPS[step]!.waitMs
    },
    mayRepeat: (lostShare: number) =>
      lostShare >= STEPS[step]!.repeatsFrom && (roundTrips[0] ?? 0) - shortestMs <= QUEUE_MS,

    reported(roundTripMs: number, now: number, lostShare: number): void {
      const before = now - reportedAt < TOGETHER_MS ? roundTrips.slice(1) : roundTrips
      reportedAt = now
      roundTrips = [roundTripMs, ...before].slice(0, WITH_REPEATS.reports)
      shortestMs = Math.min(shortestMs + LONGER_PER_REPORT_MS, ...roundTrips)
      const queueMs = roundTripMs - shortestMs
      const sinceMs = now - last.at
      if (hasQueue(lostShare) && sinceMs > LESS_AFTER_MS) {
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
