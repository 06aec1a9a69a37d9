import { writeUint16, writeUint32 } from './rtp.ts'

const REMEMBERED = 1024
const MOST_IN_ONE = 420
const MISSING = -1
const TICKS_PER_MS = 4
const TICKS_PER_REFERENCE = 256
const HEADER_BYTES = 20
const IN_ONE_CHUNK = 7
const IS_CHUNK_OF_PAIRS = 0xc000
const SOON = 1
const LATER = 2

/**
 * Tells a page when each of its packets has come, by which it learns how much its line carries
 * (draft-holmer-rmcat-transport-wide-cc-extensions-01).
 */
export function createArrivals() {
  /** By the packet's number: when it came, in quarters of a millisecond. */
  const ticks = new Float64Array(REMEMBERED).fill(MISSING)
  let newest = MISSING
  let untold = 0
  let hasNews = false
  let reports = 0

  /** What is missing has no time. The newest always has one. */
  function firstTick(): number {
    let number = untold
    while (ticks[number % REMEMBERED] === MISSING) number += 1
    return ticks[number % REMEMBERED]!
  }

  return {
    came(number: number, now: number): void {
      const ahead = newest === MISSING ? REMEMBERED : signed16(number - newest)
      if (ahead <= -REMEMBERED) return
      if (ahead >= REMEMBERED) {
        ticks.fill(MISSING)
        untold = number
      } else {
        for (let step = 1; step < ahead; step += 1) ticks[(newest + step) % REMEMBERED] = MISSING
        // Those that come late were told to be missing.
        if (signed16(number - untold) < 0) untold = number
      }
      if (ahead > 0) newest = number
      ticks[number % REMEMBERED] = Math.round(now * TICKS_PER_MS)
      hasNews = true
    },

    /** Writes what has not been told yet, and answers its length: 0 when there is nothing. */
    write(to: Buffer, ssrc: number): number {
      if (!hasNews) return 0
      if (((newest - untold) & 0xffff) >= REMEMBERED) untold = (newest - REMEMBERED + 1) & 0xffff
      const left = ((newest - untold) & 0xffff) + 1
      const told = Math.min(left, MOST_IN_ONE)
      const reference = Math.floor(firstTick() / TICKS_PER_REFERENCE)
      let last = reference * TICKS_PER_REFERENCE
      let at = HEADER_BYTES + Math.ceil(told / IN_ONE_CHUNK) * 2
      for (let first = 0; first < told; first += IN_ONE_CHUNK) {
        let chunk = IS_CHUNK_OF_PAIRS
        for (let place = 0; place < IN_ONE_CHUNK && first + place < told; place += 1) {
          const tick = ticks[(untold + first + place) % REMEMBERED]!
          if (tick === MISSING) continue
          const later = Math.max(-0x8000, Math.min(0x7fff, tick - last))
          last += later
          const isSoon = later >= 0 && later <= 0xff
          chunk |= (isSoon ? SOON : LATER) << (12 - 2 * place)
          if (isSoon) to[at] = later
          else writeUint16(to, at, later)
          at += isSoon ? 1 : 2
        }
        writeUint16(to, HEADER_BYTES + (first / IN_ONE_CHUNK) * 2, chunk)
      }
      for (; at % 4 !== 0; at += 1) to[at] = 0

      to[0] = 0x80 | 15
      to[1] = 205
      writeUint16(to, 2, at / 4 - 1)
      writeUint32(to, 4, 1)
      writeUint32(to, 8, ssrc)
      writeUint16(to, 12, untold)
      writeUint16(to, 14, told)
      writeUint32(to, 16, (reference << 8) | reports)
      reports = (reports + 1) & 0xff
      untold = (untold + told) & 0xffff
      hasNews = told < left
      return at
    },
  }
}

const signed16 = (number: number) => (number << 16) >> 16
