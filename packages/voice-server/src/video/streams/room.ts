/** Leaves something for what waits already. */
const FILLED = 0.9
const LEAST = 12_000
const FIRST_WAIT_MS = 2000
const LONGEST_WAIT_MS = 6000
/** The first try is a gentle one: most lines are as weak as before, and people talk over them. */
const TIMES = { first: 1.4, further: 2 }

/** How much a line carries for sure, in bytes a second. There is no limit until it chokes. */
export function createRoom() {
  let size = Number.POSITIVE_INFINITY
  let waitMs = FIRST_WAIT_MS
  let triesAt = 0
  let times = TIMES.first

  return {
    get size() {
      return size
    },
    /** What to try now, or 0. */
    toTry: (now: number) => (size < Number.POSITIVE_INFINITY && now >= triesAt ? size * times : 0),
    /** More than `enough` is of no use. */
    grow(to: number, enough: number): void {
      size = to < enough ? to : Number.POSITIVE_INFINITY
      times = TIMES.further
      waitMs = FIRST_WAIT_MS
    },
    /** A try has failed, or told nothing. */
    stay(now: number): void {
      times = TIMES.first
      triesAt = now + waitMs
      waitMs = Math.min(LONGEST_WAIT_MS, waitMs * 2)
    },
    shrink(carried: number, now: number): void {
      // Where little was sent, little has come.
      const least = size < Number.POSITIVE_INFINITY ? size / 2 : 0
      size = Math.max(LEAST, least, Math.min(size, carried * FILLED))
      times = TIMES.first
      triesAt = now + waitMs
    },
  }
}
