import { uint16, writeUint16 } from './rtp.ts'

// What stands before each piece of a VP8 picture (RFC 7741): which picture it is of, and whether others need that one.

const IS_EXTENDED = 0x80
const BEGINS_PART = 0x10
const HAS_PICTURE = 0x80
const HAS_BASE = 0x40
const HAS_LAYER = 0x20
const HAS_KEY = 0x10
const IS_LONG = 0x80
const IS_SYNC = 0x20
const PICTURE_AT = 2
const SHORTEST_BYTES = 5
const KEY_FRAME_HEADER_BYTES = 10
/** More than any page sends. Whoever watches needs a gigabyte for the largest there can be, whatever it shows. */
const MOST_PIXELS = 10_000_000

/** One record is filled for packet after packet. */
export const createVp8 = () => ({
  /** It is the first piece of its picture. */
  beginsPicture: false,
  /** And that picture needs no other. */
  beginsKeyFrame: false,
  /** It would fill the memory of whoever watches. */
  isTooLarge: false,
  /** Every picture has the next number. */
  picture: 0,
  /** Counts the pictures of layer 0, which all others build upon. -1 without one. */
  base: -1,
  /** 0 for 15 frames a second, 1 for 30 and 2 for 60. */
  layer: 0,
  /** The first of its layer that needs none of the layer before it. */
  isSync: false,
  baseAt: 0,
})
export type Vp8 = ReturnType<typeof createVp8>

/** Answers false for what is no such piece. Pages number all their pictures. */
export function readVp8(packet: Buffer, start: number, end: number, vp8: Vp8): boolean {
  vp8.beginsPicture = false
  vp8.beginsKeyFrame = false
  vp8.isTooLarge = false
  vp8.base = -1
  vp8.layer = 0
  vp8.isSync = false
  if (end - start < SHORTEST_BYTES) return false
  const first = packet[start]!
  const has = packet[start + 1]!
  if (!(first & IS_EXTENDED) || !(has & HAS_PICTURE) || !(packet[start + 2]! & IS_LONG)) return false
  vp8.picture = uint16(packet, start + 2) & 0x7fff
  let at = start + 4
  if (has & HAS_BASE) {
    vp8.base = packet[at]!
    vp8.baseAt = at - start
    at += 1
  }
  if (has & (HAS_LAYER | HAS_KEY)) {
    vp8.layer = has & HAS_LAYER ? packet[at]! >> 6 : 0
    vp8.isSync = (packet[at]! & IS_SYNC) !== 0
    at += 1
  }
  if (at >= end) return false
  vp8.beginsPicture = (first & (BEGINS_PART | 0x07)) === BEGINS_PART
  vp8.beginsKeyFrame = vp8.beginsPicture && (packet[at]! & 1) === 0
  vp8.isTooLarge =
    vp8.beginsKeyFrame && (end - at < KEY_FRAME_HEADER_BYTES || pixelsAt(packet, at) > MOST_PIXELS)
  return true
}

const pixelsAt = (packet: Buffer, at: number) =>
  (packet.readUInt16LE(at + 6) & 0x3fff) * (packet.readUInt16LE(at + 8) & 0x3fff)

/** Renumbers the picture in a copy whose payload begins at `start`. */
export function writeVp8(to: Buffer, start: number, vp8: Vp8, picture: number, base: number): void {
  writeUint16(to, start + PICTURE_AT, picture | 0x8000)
  if (vp8.base >= 0) to[start + vp8.baseAt] = base
}
