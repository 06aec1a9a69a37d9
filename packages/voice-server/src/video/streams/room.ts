/** Leaves something for what waits already. */
const FILLED = 0.95
const LEAST = 12_000
const WAIT_MS = { first: 2000, longest: 5000 }
/** The first try is a gentle one: most lines are as weak as before, and people talk over them. */
const TIMES = { first: 1.25, further: 2 }
const GROWN = 1.1

/**
 * How much a line carries, in bytes a second. There is no limit until it chokes, and none any more once it carries
 * `enough`.
 */
export function createRoom(enough: () => number) {
  let size = Number.POSITIVE_INFINITY
  let times = TIMES.first
  let waitMs = WAIT_MS.first
  let triesAt = 0

  function limit(to: number): void {
    size = to < enough() ? Math.max(LEAST, to) : Number.POSITIVE_INFINITY
  }

  return {
    get size() {
      return size
    },
    /** What to try now, or 0. */
    toTry: (now: number) => (size < Number.POSITIVE_INFINITY && now >= triesAt ? size * times : 0),
    /** A trial has shown what arrives. */
    learn(carried: number, now: number): void {
      const hasGrown = carried > size * GROWN
      limit(Math.max(size, carried * FILLED))
      times = hasGrown ? TIMES.further : TIMES.first
      waitMs = hasGrown ? WAIT_MS.first : Math.min(WAIT_MS.longest, waitMs * 2)
      triesAt = hasGrown ? now : now + waitMs
    },
    shrink(carried: number, now: number): void {
      limit(Math.min(size, carried * FILLED))
      times = TIMES.first
      triesAt = now + waitMs
    },
  }
}
