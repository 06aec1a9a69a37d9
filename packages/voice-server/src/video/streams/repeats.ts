import { createAllowance } from './allowance.ts'

/** Of what is sent. */
const SHARE = { usual: 0.5, whereMuchWaits: 0.2 }
const MOST_BYTES = 30_000
const SMALL_BYTES_PER_SECOND = 20_000
const LEAST_COUNTED_BYTES = 100

/** How much may be sent again: it must not choke the line. */
export function createRepeats() {
  const small = createAllowance(SMALL_BYTES_PER_SECOND)
  let room = 0

  return {
    sent(bytes: number, doesMuchWait: boolean): void {
      room = Math.min(MOST_BYTES, room + bytes * (doesMuchWait ? SHARE.whereMuchWaits : SHARE.usual))
    },
    takePicture(bytes: number): boolean {
      if (bytes > room) return false
      room -= bytes
      return true
    },
    /** Sound is small, and never waits for pictures. */
    takeSmall: (bytes: number, now: number) => small.take(Math.max(LEAST_COUNTED_BYTES, bytes), now),
  }
}
