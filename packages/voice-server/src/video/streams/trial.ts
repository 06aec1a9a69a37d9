import { createSpeed } from './speed.ts'

const LASTS_MS = 300
/** So often it is asked what is missing. */
const ASKED_EVERY_MS = 50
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
  const count = { came: 0, lost: 0 }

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
      count.came = 0
      count.lost = 0
    },
    sent(bytes: number): void {
      sent += bytes
    },
    /** How many bytes have to be sent besides until the next time. */
    missing(now: number): number {
      if (rate === 0 || isClosed) return 0
      // By one more the page tells that all others have come.
      isClosed = now - beganAt > LASTS_MS
      if (isClosed) return 1
      return (rate * (now - beganAt + ASKED_EVERY_MS)) / 1000 - sent
    },
    /** The page tells when a packet has come, or that it got lost. */
    told(sentAt: number, atMs: number | undefined, size: number): void {
      if (rate === 0 || sentAt < beganAt || sentAt - beganAt > LASTS_MS) return
      if (atMs !== undefined) speed.came(atMs, size)
      count[atMs === undefined ? 'lost' : 'came'] += 1
    },
    /**
     * Ends it, once the page has told of all that was sent until `toldUntil`. What the line loses by itself, whatever it
     * has to carry, counts as carried. Without a word of its end, nothing does.
     */
    end(toldUntil: number, usualLoss: number, now: number): number | undefined {
      if (rate === 0) return
      const isTold = toldUntil - beganAt > LASTS_MS
      if (!isTold && now - beganAt < GIVEN_UP_AFTER_MS) return
      rate = 0
      if (!isTold) return 0
      const lostShare = count.lost / Math.max(1, count.came + count.lost)
      return speed.value() / (1 - Math.min(lostShare, usualLoss))
    },
  }
}
