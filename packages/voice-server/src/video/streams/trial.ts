const LASTS_MS = 400
/** How long packets wait is compared between the begin and the end. */
const COMPARED_MS = 100
const MOST_AT_ONCE_MS = 50
/** By so much more waits at the end if it was too much. */
const CHOKED_MS = 40
const CHOKED_LOSS = 0.15
/** With less, the line was not tried. */
const FILLED = 0.8

export type Outcome = 'carried' | 'choked' | 'unclear'

/**
 * Fills a line for a moment with more than its pictures need, to learn whether it carries that. What gets lost is
 * nothing, and no picture.
 */
export function createTrial() {
  let rate = 0
  let beganAt = 0
  let bytes = 0
  /** The numbers of packets between which it has begun, goes on, and ends. */
  let marks: number[] = []
  let waited = { first: 0, last: 0 }
  const count = { came: 0, lost: 0 }

  return {
    get rate() {
      return rate
    },
    begin(atRate: number, now: number): void {
      rate = atRate
      beganAt = now
      bytes = 0
      marks = []
      waited = { first: Number.POSITIVE_INFINITY, last: Number.POSITIVE_INFINITY }
      count.came = 0
      count.lost = 0
    },
    stop(): void {
      rate = 0
    },

    /** Whatever is sent counts, under the number by which the page tells of it. */
    sent(number: number, size: number, now: number): void {
      if (rate === 0 || marks.length > MARKS_MS.length - 1) return
      bytes += size
      if (now - beganAt >= MARKS_MS[marks.length]!) marks.push(number)
    },
    /** How many bytes are missing by now. */
    missing(now: number): number {
      if (rate === 0 || marks.length === MARKS_MS.length) return 0
      return Math.min((rate * (now - beganAt)) / 1000 - bytes, (rate * MOST_AT_ONCE_MS) / 1000)
    },

    /** The page tells of one packet after the other: how long it has waited on its way, or that it got lost. */
    told(number: number, waits: number | undefined): Outcome | undefined {
      const [first, compared, last, end] = marks
      if (rate === 0 || first === undefined || isBefore(number, first)) return
      if (waits === undefined) count.lost += 1
      else {
        count.came += 1
        if (compared === undefined || isBefore(number, compared)) waited.first = Math.min(waited.first, waits)
        if (last !== undefined && !isBefore(number, last)) waited.last = Math.min(waited.last, waits)
      }
      if (end === undefined || isBefore(number, end)) return
      const wasFilled = bytes > rate * (LASTS_MS / 1000) * FILLED
      rate = 0
      const isChoked =
        waited.last - waited.first > CHOKED_MS || count.lost > (count.came + count.lost) * CHOKED_LOSS
      if (isChoked) return 'choked'
      return wasFilled ? 'carried' : 'unclear'
    },
  }
}

const MARKS_MS = [0, COMPARED_MS, LASTS_MS - COMPARED_MS, LASTS_MS]

const isBefore = (number: number, other: number) => ((number - other) & 0xffff) >= 0x8000
