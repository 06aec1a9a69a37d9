import { createRtp, readRtp, uint16 } from './rtp.ts'
import { createVp8, readVp8 } from './vp8.ts'

/** Nine seconds of a picture of 4 Mbit/s: so long, a key frame may take on a weak line. */
const KEPT = 4096

export type History = ReturnType<typeof createHistory>

/** The last packets of a stream, for those who have missed one. */
export function createHistory() {
  const packets = new Array<Buffer | undefined>(KEPT).fill(undefined)
  const rtp = createRtp()
  const vp8 = createVp8()

  function has(number: number): boolean {
    const packet = packets[number % KEPT]
    return packet !== undefined && uint16(packet, 2) === number
  }

  return {
    has,
    keep(number: number, packet: Buffer): void {
      packets[number % KEPT] = packet
    },
    /** What the packet that was found last says of itself. */
    rtp,
    vp8,
    find(number: number): Buffer | undefined {
      if (!has(number)) return
      const packet = packets[number % KEPT]!
      readRtp(packet, 0, rtp)
      readVp8(packet, rtp.payloadStart, rtp.payloadEnd, vp8)
      return packet
    },
  }
}
