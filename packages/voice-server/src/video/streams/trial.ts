import { createSpeed } from './speed.ts'

const LASTS_MS = 300
const MOST_AT_ONCE_MS = 50
/** Then the page has told nothing of its end. */
const GIVEN_UP_AFTER_MS = 1500

/**
 * Fills a line for a moment with more than its pictures need, and tells how fast that arrives. What it sends besides is
 * nothing, so nothing is lost where it was too much.
 */
export function createTrial() {
  const speed = createSpeed()
  let rate = 0
  let beganAt = 0
  let sent = 0
  let isClosed = false

  return {
    /** In bytes a second, or 0 while there is none. */
    get rate() {
      return rate
    },
    begin(atRate: number, now: number): void {
      speed.restart()
      rate = atRate
      beganAt = now
      sent = 0
      isClosed = false
    },
    sent(bytes: number): void {
      sent += bytes
    },
    /** How many bytes have to be sent besides by now. */
    missing(now: number): number {
      if (rate === 0 || isClosed) return 0
      // By one more the page tells that all others have come.
      isClosed = now - beganAt > LASTS_MS
      if (isClosed) return 1
      return Math.min((rate * (now - beganAt)) / 1000 - sent, (rate * MOST_AT_ONCE_MS) / 1000)
    },
    came(sentAt: number, atMs: number, size: number): void {
      if (rate > 0 && sentAt >= beganAt && sentAt - beganAt <= LASTS_MS) speed.came(atMs, size)
    },
    /** Ends it, once the page has told of all that was sent until `toldUntil`. */
    end(toldUntil: number, now: number): number | undefined {
      if (rate === 0) return
      if (toldUntil - beganAt <= LASTS_MS && now - beganAt < GIVEN_UP_AFTER_MS) return
      rate = 0
      return speed.value()
    },
  }
}
