// How a packet with a piece of a picture or of sound begins (RFC 3550), and the one extension that is used (RFC 8285).

const HEADER_BYTES = 12
const VERSION = 0x80
const HAS_PADDING = 0x20
const HAS_EXTENSIONS = 0x10
const IS_LAST = 0x80
const SHORT_EXTENSIONS = 0xbede
const NUMBER_EXTENSION_BYTES = 8
const LONGEST = 1500

/** Where the payload of each packet begins that is written here. */
export const WRITTEN_BEFORE_PAYLOAD = HEADER_BYTES + NUMBER_EXTENSION_BYTES

/** One record is filled for packet after packet. */
export const createRtp = () => ({
  type: 0,
  /** The last one of its picture. */
  isLast: false,
  number: 0,
  timestamp: 0,
  ssrc: 0,
  /** Counts all packets of a page, whatever their SSRC. -1 without one. */
  transportNumber: -1,
  payloadStart: 0,
  payloadEnd: 0,
})
export type Rtp = ReturnType<typeof createRtp>

/** As the encryption tells them apart (RFC 5761): by the types from 64 to 95, marked or not. */
export const isRtcp = (packet: Buffer) => packet.length > 1 && (packet[1]! & 0x60) === 0x40

/** Answers false for what is no such packet. */
export function readRtp(packet: Buffer, transportNumberId: number, rtp: Rtp): boolean {
  const { length } = packet
  if (length < HEADER_BYTES || length > LONGEST || (packet[0]! & 0xc0) !== VERSION) return false
  rtp.isLast = (packet[1]! & IS_LAST) !== 0
  rtp.type = packet[1]! & 0x7f
  rtp.number = uint16(packet, 2)
  rtp.timestamp = uint32(packet, 4)
  rtp.ssrc = uint32(packet, 8)
  rtp.transportNumber = -1

  let start = HEADER_BYTES + (packet[0]! & 0x0f) * 4
  if (packet[0]! & HAS_EXTENSIONS) {
    if (start + 4 > length) return false
    const end = start + 4 + uint16(packet, start + 2) * 4
    if (end > length) return false
    if (uint16(packet, start) === SHORT_EXTENSIONS) {
      rtp.transportNumber = findNumber(packet, start + 4, end, transportNumberId)
    }
    start = end
  }
  const padding = packet[0]! & HAS_PADDING ? packet[length - 1]! : 0
  rtp.payloadStart = start
  rtp.payloadEnd = length - padding
  return rtp.payloadEnd >= start
}

function findNumber(packet: Buffer, from: number, end: number, id: number): number {
  for (let at = from; at < end; ) {
    const head = packet[at]!
    const bytes = head === 0 ? 0 : (head & 0x0f) + 1
    if (head >> 4 === id && bytes === 2 && at + 2 < end) return uint16(packet, at + 1)
    at += 1 + bytes
  }
  return -1
}

/** Writes all that stands before the payload, but for the transport number. */
export function writeRtpHeader(
  to: Buffer,
  type: number,
  isLast: boolean,
  ssrc: number,
  number: number,
  timestamp: number,
): void {
  to[0] = VERSION | HAS_EXTENSIONS
  to[1] = type | (isLast ? IS_LAST : 0)
  writeUint16(to, 2, number)
  writeUint32(to, 4, timestamp)
  writeUint32(to, 8, ssrc)
}

export function writeTransportNumber(to: Buffer, id: number, number: number): void {
  writeUint16(to, HEADER_BYTES, SHORT_EXTENSIONS)
  writeUint16(to, HEADER_BYTES + 2, 1)
  to[HEADER_BYTES + 4] = (id << 4) | 1
  writeUint16(to, HEADER_BYTES + 5, number)
  to[HEADER_BYTES + 7] = 0
}

/** The longest packet that holds nothing. */
export const MOST_PADDING = 255

/** Makes a written header one of a packet that holds nothing, and answers its length. */
export function writePadding(to: Buffer, bytes = 1): number {
  to[0]! |= HAS_PADDING
  to.fill(0, WRITTEN_BEFORE_PAYLOAD, WRITTEN_BEFORE_PAYLOAD + bytes)
  to[WRITTEN_BEFORE_PAYLOAD + bytes - 1] = bytes
  return WRITTEN_BEFORE_PAYLOAD + bytes
}

// Node's own methods check each time what readRtp has checked once.

export const uint16 = (bytes: Buffer, at: number) => (bytes[at]! << 8) | bytes[at + 1]!

export const uint32 = (bytes: Buffer, at: number) =>
  ((bytes[at]! << 24) | (bytes[at + 1]! << 16) | (bytes[at + 2]! << 8) | bytes[at + 3]!) >>> 0

export function writeUint16(to: Buffer, at: number, value: number): void {
  to[at] = value >>> 8
  to[at + 1] = value
}

export function writeUint32(to: Buffer, at: number, value: number): void {
  to[at] = value >>> 24
  to[at + 1] = value >>> 16
  to[at + 2] = value >>> 8
  to[at + 3] = value
}
