import type { Clock } from './clock.ts'
import { uint16, uint32, writeUint16, writeUint32 } from './rtp.ts'

// What pages and the relay tell each other about the packets (RFC 3550, 4585, 5104).

const SENDER_REPORT = 200
const EXTENDED_REPORT = 207
const TIME_BLOCK = 4
const ECHO_BLOCK = 5
const ABOUT_PACKETS = 205
const ABOUT_PICTURES = 206
const PACKETS_LOST = 1
const ARRIVALS = 15
const PICTURE_LOST = 1
const KEY_FRAME_WANTED = 4
const FOR_APPLICATIONS = 15
const MOST_MANTISSA = 0x3ffff
/** Who writes here: no SSRC that a page would know. */
const OWN_SSRC = 1
const MOST_LOST = 500

export type RtcpReader = {
  clock(ssrc: number, clock: Clock): void
  /** The page's time, which it wants back at once. */
  time(ssrc: number, time: number): void
  lost(ssrc: number, number: number): void
  needsKeyFrame(ssrc: number): void
  /** The whole message about arrivals is left to whoever has sent the packets. */
  arrivals(packet: Buffer, start: number, end: number): void
}

/** Reads as far as the packet makes sense. */
export function readRtcp(packet: Buffer, reader: RtcpReader): void {
  let lostLeft = MOST_LOST
  for (let at = 0; at + 4 <= packet.length; ) {
    const end = at + (uint16(packet, at + 2) + 1) * 4
    if (end > packet.length) return
    const type = packet[at + 1]!
    const subject = packet[at]! & 0x1f
    const ssrc = end - at >= 12 ? uint32(packet, at + 8) : 0
    if (type === SENDER_REPORT && end - at >= 28) {
      reader.clock(uint32(packet, at + 4), {
        seconds: uint32(packet, at + 8),
        fraction: uint32(packet, at + 12),
        timestamp: uint32(packet, at + 16),
      })
    } else if (type === EXTENDED_REPORT && end - at >= 20 && packet[at + 8] === TIME_BLOCK) {
      reader.time(uint32(packet, at + 4), (uint16(packet, at + 14) * 0x10000 + uint16(packet, at + 16)) >>> 0)
    } else if (type === ABOUT_PACKETS && subject === PACKETS_LOST) {
      for (let item = at + 12; item + 4 <= end; item += 4) {
        const first = uint16(packet, item)
        for (let more = (uint16(packet, item + 2) << 1) | 1, step = 0; more !== 0; more >>>= 1, step += 1) {
          if (!(more & 1)) continue
          lostLeft -= 1
          if (lostLeft < 0) return
          reader.lost(ssrc, (first + step) & 0xffff)
        }
      }
    } else if (type === ABOUT_PACKETS && subject === ARRIVALS) {
      reader.arrivals(packet, at, end)
    } else if (type === ABOUT_PICTURES && subject === PICTURE_LOST && end - at >= 12) {
      reader.needsKeyFrame(ssrc)
    } else if (type === ABOUT_PICTURES && subject === KEY_FRAME_WANTED && end - at >= 20) {
      reader.needsKeyFrame(uint32(packet, at + 12))
    }
    at = end
  }
}

export function writeKeyFrameRequest(to: Buffer, ssrc: number): number {
  writeHead(to, PICTURE_LOST, ABOUT_PICTURES, 12)
  writeUint32(to, 4, OWN_SSRC)
  writeUint32(to, 8, ssrc)
  return 12
}

/** Asks for lost packets: one number, and a bit for each of the 16 that follow it. */
export function writeLost(to: Buffer, ssrc: number, numbers: number[]): number {
  let at = 8
  for (let place = 0; place < numbers.length; ) {
    const first = numbers[place]!
    let more = 0
    for (place += 1; place < numbers.length; place += 1) {
      const after = (numbers[place]! - first) & 0xffff
      if (after > 16) break
      more |= 1 << (after - 1)
    }
    at += 4
    writeUint16(to, at, first)
    writeUint16(to, at + 2, more)
  }
  at += 4
  writeHead(to, PACKETS_LOST, ABOUT_PACKETS, at)
  writeUint32(to, 4, OWN_SSRC)
  writeUint32(to, 8, ssrc)
  return at
}

/** Tells which moment of the sender's clock a timestamp stands for, so that lips fit. */
export function writeClock(to: Buffer, ssrc: number, clock: Clock, packets: number, bytes: number): number {
  writeHead(to, 0, SENDER_REPORT, 28)
  writeUint32(to, 4, ssrc)
  writeUint32(to, 8, clock.seconds)
  writeUint32(to, 12, clock.fraction)
  writeUint32(to, 16, clock.timestamp)
  writeUint32(to, 20, packets)
  writeUint32(to, 24, bytes)
  return 28
}

/**
 * Gives a page its time back at once. By this it learns how long a round takes: it asks again for lost packets after one
 * round, and leaves that much time for them before it shows a picture.
 */
export function writeEcho(to: Buffer, ssrc: number, time: number): number {
  writeHead(to, 0, EXTENDED_REPORT, 24)
  writeUint32(to, 4, OWN_SSRC)
  writeUint16(to, 8, ECHO_BLOCK << 8)
  writeUint16(to, 10, 3)
  writeUint32(to, 12, ssrc)
  writeUint32(to, 16, time)
  writeUint32(to, 20, 0)
  return 24
}

/** Asks a page to send no more than this, in bits a second, with all its pictures together. */
export function writeMost(to: Buffer, bitrate: number): number {
  const shift = Math.max(0, Math.ceil(Math.log2(bitrate / MOST_MANTISSA)))
  const mantissa = Math.floor(bitrate / 2 ** shift)
  writeHead(to, FOR_APPLICATIONS, ABOUT_PICTURES, 24)
  writeUint32(to, 4, OWN_SSRC)
  writeUint32(to, 8, 0)
  to.write('REMB', 12, 'latin1')
  to[16] = 1
  to[17] = (shift << 2) | (mantissa >>> 16)
  writeUint16(to, 18, mantissa)
  writeUint32(to, 20, OWN_SSRC)
  return 24
}

function writeHead(to: Buffer, subject: number, type: number, bytes: number): void {
  to[0] = 0x80 | subject
  to[1] = type
  writeUint16(to, 2, bytes / 4 - 1)
}
