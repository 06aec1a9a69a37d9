import type { Report } from './report.ts'

/** Reports come every 100 ms. Two may get lost, and the third may be a little late. */
const PATIENCE_MS = 350
/** A few lost reports are no reason to rely on the stream alone. */
const BOTH_ROADS_MS = 1000
const TRY_AGAIN_MS = { least: 100, most: 1000 }

/** By which road voice goes: datagrams while reports say that they arrive, else the stream. */
export function createRoad() {
  let isOpen = false
  let closedAt = -Infinity
  /** What was sent before the road closed says nothing of whether it is open again. */
  let lastBeforeClosing = 0
  let lastSent = 0
  let lastTriedAt = -Infinity
  /** When the first datagram was sent of which no report has told. */
  let untoldSince = Infinity
  let roundTripMs = 0

  const isWaiting = (now: number) => untoldSince !== Infinity && (isOpen || now - closedAt < BOTH_ROADS_MS)

  return {
    get isOpen() {
      return isOpen
    },
    get roundTripMs() {
      return roundTripMs
    },
    /** Whether a report is still to come that matters. */
    isWaiting,
    /** Whether that takes long, and nothing follows that would bring another one. */
    asksAgain: (now: number) => isWaiting(now) && now - lastTriedAt >= TRY_AGAIN_MS.least,

    sent(number: number, now: number): void {
      lastSent = number
      lastTriedAt = now
      if (untoldSince === Infinity) untoldSince = now
    },

    reported({ highest, echo }: Report, now: number): void {
      // Rounded, a way of no time may end before it begins.
      roundTripMs = Math.max(0, ((Math.round(now) - echo) << 16) >> 16)
      untoldSince = highest === lastSent ? Infinity : Math.max(untoldSince, now - roundTripMs)
      isOpen ||= highest > lastBeforeClosing
    },

    /** Whether the road has just closed: then the stream takes over, from where datagrams may have got lost. */
    closes(now: number): boolean {
      if (!isOpen || now - untoldSince <= PATIENCE_MS + roundTripMs) return false
      isOpen = false
      closedAt = now
      lastBeforeClosing = lastSent
      return true
    },

    /** While voice takes the stream, some datagrams go on to find out whether they arrive again. */
    isWorthTrying(now: number): boolean {
      const closedForMs = now - closedAt
      const pauseMs = Math.max(TRY_AGAIN_MS.least, Math.min(closedForMs / 4, TRY_AGAIN_MS.most))
      return isOpen || closedForMs < BOTH_ROADS_MS || now - lastTriedAt >= pauseMs
    },

    /** The other end has just been heard of, at an address that is new. */
    tryAgain(now: number): void {
      if (!isOpen) closedAt = now
    },
  }
}
