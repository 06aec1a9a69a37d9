import { uint16 } from './rtp.ts'

const HEADER_BYTES = 20
const IS_VECTOR = 0x8000
const IS_PAIRS = 0x4000
const LATER = 2

/** What a page tells of the packets that it was sent: see arrivals.ts, which writes the same. */
type ArrivalReport = { first: number; count: number }

/** The numbers that are told of, or undefined if it is no such report. */
export function readReportHead(packet: Buffer, start: number, end: number): ArrivalReport | undefined {
  if (end - start < HEADER_BYTES) return
  return { first: uint16(packet, start + 12), count: uint16(packet, start + 14) }
}

/** Goes through them in order, with the time on the page's clock. What has not come has none. */
export function eachArrival(
  packet: Buffer,
  start: number,
  end: number,
  tell: (number: number, atMs: number | undefined) => void,
): void {
  const { first, count } = readReportHead(packet, start, end)!
  let delta = start + HEADER_BYTES + chunkBytes(packet, start, end, count)
  let quarters = ((uint16(packet, start + 16) << 8) | packet[start + 18]!) * 256
  let done = 0
  for (let at = start + HEADER_BYTES; done < count && at + 2 <= end; at += 2) {
    const chunk = uint16(packet, at)
    for (let place = 0, held = heldBy(chunk); place < held && done < count; place += 1, done += 1) {
      const status = statusIn(chunk, place)
      const number = (first + done) & 0xffff
      if (status === 0) {
        tell(number, undefined)
        continue
      }
      const bytes = status === LATER ? 2 : 1
      if (delta + bytes > end) return
      quarters += bytes === 2 ? (uint16(packet, delta) << 16) >> 16 : packet[delta]!
      delta += bytes
      tell(number, quarters / 4)
    }
  }
}

function chunkBytes(packet: Buffer, start: number, end: number, count: number): number {
  let bytes = 0
  for (let told = 0; told < count; bytes += 2) {
    const at = start + HEADER_BYTES + bytes
    if (at + 2 > end) break
    // An empty run would go on for ever.
    told += Math.max(1, heldBy(uint16(packet, at)))
  }
  return bytes
}

function heldBy(chunk: number): number {
  if (!(chunk & IS_VECTOR)) return chunk & 0x1fff
  return chunk & IS_PAIRS ? 7 : 14
}

function statusIn(chunk: number, place: number): number {
  if (!(chunk & IS_VECTOR)) return (chunk >> 13) & 3
  return chunk & IS_PAIRS ? (chunk >> (12 - 2 * place)) & 3 : (chunk >> (13 - place)) & 1
}
