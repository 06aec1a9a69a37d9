import { readRtcp } from '../rtcp.ts'
import { WRITTEN_BEFORE_PAYLOAD, writePadding, writeRtpHeader, writeTransportNumber } from '../rtp.ts'

const TRANSPORT_NUMBER_ID = 3
const PACKET_BYTES = 1150
const VP8_BYTES = 6
/** Of four pictures in a row: their layers, and how Chromium's encoder shares out the bits. */
const LAYERS = [0, 2, 1, 2]
const SHARES = [0.4, 0.2, 0.2, 0.2]
const PROBES = 3

type Content = {
  fps?: number
  /** How much larger a key frame is than another picture: more where people share a text. */
  keyFrameTimes?: number
  /** Busy pictures need so much, whatever the page is asked for. */
  leastBitrate?: number
}

/** A page that shares a picture, as Chromium sends it. All its numbers soon begin again. */
export function createSharer(
  ssrc: number,
  mostBitrate: number,
  { fps = 60, keyFrameTimes = 3, leastBitrate = 0 }: Content = {},
) {
  const sent = new Map<number, Buffer>()
  const waiting: Buffer[] = []
  let transportNumber = 0xfff0
  let number = 0xff00
  let picture = 0x7ff0
  let base = 0xfa
  let drawn = 0
  let keyFrames = 0
  let wantsKeyFrame = true
  let bitrate = mostBitrate
  let send: (packet: Buffer) => void

  function add(bytes: number, isLast: boolean): Buffer {
    const packet = Buffer.alloc(bytes)
    writeRtpHeader(packet, 120, isLast, ssrc, number, Math.round(performance.now() * 90) >>> 0)
    waiting.push(packet)
    number = (number + 1) & 0xffff
    return packet
  }

  return {
    transportNumberId: TRANSPORT_NUMBER_ID,
    frameMs: 1000 / fps,
    keyFrames: () => keyFrames,
    connect(to: (packet: Buffer) => void): void {
      send = to
    },

    draw(): void {
      const isKey = wantsKeyFrame
      if (isKey) {
        wantsKeyFrame = false
        keyFrames += 1
        drawn = 0
      }
      const layer = LAYERS[drawn % 4]!
      const bytes =
        (Math.max(leastBitrate, bitrate) / 2 / fps) * SHARES[drawn % 4]! * (isKey ? keyFrameTimes : 1)
      const packets = Math.ceil(bytes / PACKET_BYTES)
      // The first of each layer after a picture of layer 0 needs no other.
      const layerByte = (layer << 6) | (drawn % 8 < 3 ? 0x20 : 0)
      if (layer === 0) base = (base + 1) & 0xff
      for (let place = 0; place < packets; place += 1) {
        const packet = add(Math.ceil(bytes / packets), place === packets - 1)
        const first = place === 0 ? 0x90 : 0x80
        packet.set([first, 0xe0, 0x80 | (picture >> 8), picture, base, layerByte], WRITTEN_BEFORE_PAYLOAD)
        packet[WRITTEN_BEFORE_PAYLOAD + VP8_BYTES] = isKey ? 0 : 1
        sent.set(packet.readUInt16BE(2), packet)
      }
      picture = (picture + 1) & 0x7fff
      drawn += 1
      if (drawn % 8 !== 0) return
      for (let probe = 0; probe < PROBES; probe += 1) writePadding(add(WRITTEN_BEFORE_PAYLOAD + 1, false))
    },

    /** Pages send about one packet in a millisecond, however large a picture is. */
    sendNext(): void {
      const packet = waiting.shift()
      if (!packet) return
      writeTransportNumber(packet, TRANSPORT_NUMBER_ID, transportNumber)
      transportNumber = (transportNumber + 1) & 0xffff
      send(packet)
    },

    /** What the relay tells the page. */
    hear(message: Buffer): void {
      if (message.toString('latin1', 12, 16) === 'REMB') {
        const asked = (((message[17]! & 3) << 16) | message.readUInt16BE(18)) * 2 ** (message[17]! >> 2)
        bitrate = Math.min(mostBitrate, asked)
      }
      readRtcp(message, {
        clock() {},
        time() {},
        arrivals() {},
        needsKeyFrame() {
          wantsKeyFrame = true
        },
        lost(_ssrc, lostNumber) {
          const packet = sent.get(lostNumber)
          // Never probes.
          if (packet) waiting.unshift(Buffer.from(packet))
        },
      })
    },
  }
}
