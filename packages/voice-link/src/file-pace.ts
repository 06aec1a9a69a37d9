import type { Socket } from 'node:net'

/** A file may hold up what people say for about so long. */
const LATE_MS = 50
const UNDER_WAY = { first: 1024, least: 64, most: 16 * 1024 * 1024 }
/** Below that, packets are mostly addresses. */
const LEAST_PIECE = 512
const MEASURE_EVERY_MS = 10_000
/** The way may have become longer since the last time, but not by much: others may be using it. */
const LONGER_MS = 10
const LOOK_EVERY_MS = 50
const REPORT_BYTES = 4

/** Passes a file on as fast as the other end takes it, which reports that by the same socket. */
export async function* paced(file: AsyncIterable<Buffer | string>, socket: Socket): AsyncGenerator<Buffer> {
  const pace = createFilePace()
  let reports = Buffer.alloc(0)
  let goOn = () => {}
  socket.on('data', (more) => {
    reports = Buffer.concat([reports, more])
    for (; reports.length >= REPORT_BYTES; reports = reports.subarray(REPORT_BYTES))
      pace.came(reports.readUInt32BE(), performance.now())
    goOn()
  })
  for await (const chunk of file) {
    for (let rest = typeof chunk === 'string' ? Buffer.from(chunk) : chunk; rest.length > 0; ) {
      if (socket.destroyed) return
      const piece = rest.subarray(0, pace.room(performance.now()))
      if (piece.length > 0) {
        pace.sent(piece.length, performance.now())
        rest = rest.subarray(piece.length)
        yield piece
      } else {
        const look = setTimeout(() => goOn(), LOOK_EVERY_MS)
        await new Promise<void>((resolve) => {
          goOn = resolve
        })
        clearTimeout(look)
      }
    }
  }
}

/** Tells the other end of a file how many more bytes have come. */
export function reportOf(bytes: number): Buffer {
  const report = Buffer.alloc(REPORT_BYTES)
  report.writeUInt32BE(bytes)
  return report
}

/**
 * Files and voices share a line, and whatever waits in front of it holds up both. So the later a file arrives, the less
 * of it is under way.
 */
export function createFilePace() {
  let most = UNDER_WAY.first
  let sent = 0
  let arrived = 0
  /** Up to which byte each piece goes, and when it was sent. */
  const pieces: { end: number; at: number }[] = []
  let shortestMs = Number.POSITIVE_INFINITY
  let measuredAt = Number.NEGATIVE_INFINITY
  let restsUntil = 0
  const isToMeasure = (now: number) => now - measuredAt > MEASURE_EVERY_MS

  return {
    /** How many bytes may go now. */
    room(now: number): number {
      if (arrived >= sent) return now < restsUntil ? 0 : Math.max(LEAST_PIECE, most)
      // All has to arrive before the free way can be measured.
      const room = isToMeasure(now) ? 0 : most - (sent - arrived)
      return room < LEAST_PIECE ? 0 : room
    },

    sent(bytes: number, now: number): void {
      if (arrived >= sent && isToMeasure(now)) {
        measuredAt = now
        shortestMs += LONGER_MS
      }
      sent += bytes
      pieces.push({ end: sent, at: now })
    },

    came(bytes: number, now: number): void {
      arrived += bytes
      while (pieces[0] && pieces[0].end < arrived) pieces.shift()
      if (!pieces[0]) return
      const tookMs = now - pieces[0].at
      shortestMs = Math.min(shortestMs, tookMs)
      const more = Math.max(-1 / 2, 1 - (tookMs - shortestMs) / LATE_MS)
      most = Math.min(UNDER_WAY.most, Math.max(UNDER_WAY.least, most + more * Math.min(bytes, most)))
      restsUntil = now + tookMs * (LEAST_PIECE / most - 1)
    },
  }
}
