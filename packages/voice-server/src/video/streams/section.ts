import { type Clock, TICKS_PER_MS } from './clock.ts'
import type { History } from './history.ts'
import { createKeyFrameWish } from './key-frame-wish.ts'
import { ALL_LAYERS, createLayers, STILL } from './layers.ts'
import { createRenumbering, LEFT_OUT } from './renumbering.ts'
import type { Road } from './road.ts'
import { writeClock } from './rtcp.ts'
import { MOST_PADDING, type Rtp, WRITTEN_BEFORE_PAYLOAD, writePadding, writeRtpHeader } from './rtp.ts'
import { scratch } from './scratch.ts'
import { createSent } from './sent.ts'
import { type Vp8, writeVp8 } from './vp8.ts'

const SOUND = -1
/** A still picture may wait so long for another one. */
const STILL_WAITS_MS = 600

export type Section = ReturnType<typeof createSection>

/**
 * One place for pictures or sound in a page. It gets one stream after the other under the same SSRC, and to the page
 * all of it is one stream without gaps.
 */
export function createSection(ssrc: number, kind: 'picture' | 'sound', road: Road) {
  const packets = createRenumbering(0x10000)
  const pictures = createRenumbering(0x8000)
  const layers = createLayers((now) => road.layer(ssrc, now))
  const wish = createKeyFrameWish()
  const sent = createSent()
  let history: History | undefined
  let isNew = true
  let isWaiting = true
  /** Whether the newest packet was the last one of its picture. */
  let isPictureOver = false
  let timestampShift = 0
  let baseShift = 0
  /** The last key frame that has passed, and the one that the page has begun with. */
  let keyFrame = -1
  const begun = { picture: -1, at: 0, bytes: 0 }
  const last = { type: 0, timestamp: 0, base: 0, at: 0 }
  const count = { packets: 0, bytes: 0 }

  function begin(rtp: Rtp, vp8: Vp8 | undefined, now: number): void {
    if (isNew) {
      const passed = Math.round((now - last.at) * TICKS_PER_MS[kind])
      timestampShift = last.timestamp + passed - rtp.timestamp
    }
    isNew = false
    isWaiting = false
    packets.restart(rtp.number)
    if (!vp8) return
    Object.assign(begun, { picture: vp8.picture, at: now, bytes: 0 })
    pictures.restart(vp8.picture)
    baseShift = last.base + 1 - vp8.base
  }

  /** Where there is only room for still pictures, each gets as much of it as the others. */
  const hasTurn = (now: number) => now - begun.at >= road.roundMs(begun.bytes)

  function canBegin(now: number): boolean {
    if (road.layer(ssrc, now) !== STILL) return road.canBegin(ssrc, now)
    return hasTurn(now) && road.canBegin(ssrc, now, STILL_WAITS_MS)
  }

  function placeOf(vp8: Vp8, now: number): number {
    if (!pictures.isAhead(vp8.picture)) return pictures.take(vp8.picture, false)
    const isWanted = layers.wants(vp8, now)
    if (vp8.beginsKeyFrame) wish.serve(now)
    else if (layers.isStill()) isWaiting = true
    return pictures.take(vp8.picture, isWanted)
  }

  /** Sends the packet that `sent` has noted under this number. */
  function send(number: number, isAgain = false): void {
    const packet = sent.has(number) ? history!.find(sent.original(number)) : undefined
    const { rtp, vp8 } = history!
    // Where nothing follows, only the still picture itself is of use.
    if (!packet || (kind === 'picture' && isWaiting && vp8.picture !== begun.picture)) {
      sendNothing(number, isAgain)
      return
    }
    writeRtpHeader(scratch, rtp.type, rtp.isLast, ssrc, number, (rtp.timestamp + timestampShift) >>> 0)
    packet.copy(scratch, WRITTEN_BEFORE_PAYLOAD, rtp.payloadStart, rtp.payloadEnd)
    if (kind === 'picture') {
      writeVp8(scratch, WRITTEN_BEFORE_PAYLOAD, vp8, sent.picture(number), sent.base(number))
    }
    const bytes = WRITTEN_BEFORE_PAYLOAD + rtp.payloadEnd - rtp.payloadStart
    count.packets += 1
    count.bytes += bytes
    road.send(bytes, performance.now(), isAgain)
  }

  function sendNothing(number: number, isAgain = false, bytes?: number): void {
    writeRtpHeader(scratch, last.type, false, ssrc, number, last.timestamp)
    road.send(writePadding(scratch, bytes), performance.now(), isAgain)
  }

  /** A place was kept before anybody knew that nothing wanted comes there. */
  function fillPlace(number: number, now: number): void {
    if (kind === 'sound') sendNothing(number)
    else road.pass(ssrc, WRITTEN_BEFORE_PAYLOAD, now, () => sendNothing(number))
  }

  /** Nothing may stand between the packets of one picture. */
  function fillUp(now: number): void {
    if (isNew || !(isWaiting || isPictureOver)) return
    for (let bytes = road.toFill(now); bytes > 0; bytes -= MOST_PADDING) {
      const number = packets.add()
      road.pass(ssrc, MOST_PADDING, now, () => sendNothing(number, false, MOST_PADDING))
    }
  }

  return {
    /** From now on it shows this stream. */
    follow(stream: History): void {
      history = stream
      isNew = true
      isWaiting = true
      wish.make()
      sent.forget()
      begun.bytes = 0
    },
    /** Pictures can only begin with a key frame. */
    isWaiting: () => isWaiting,
    needsKeyFrame: (now: number) =>
      kind === 'picture' &&
      road.layer(ssrc, now) !== STILL &&
      road.canBegin(ssrc, now) &&
      (isWaiting || wish.isDue(now)),
    /** There is no room for pictures that move, so it changes at least now and then. */
    wantsStill: (now: number) =>
      kind === 'picture' &&
      isWaiting &&
      road.layer(ssrc, now) === STILL &&
      hasTurn(now) &&
      road.canBegin(ssrc, now),
    /** The page cannot go on without a key frame. */
    losePicture: wish.make,
    /** What was agreed with the sender, in bytes a second, or 0 when nothing is shown any more. */
    agree: (bytesPerSecond: number) => road.agree(ssrc, bytesPerSecond),
    room: () => road.roomFor(ssrc),

    take(packet: Buffer, rtp: Rtp, vp8: Vp8 | undefined, now: number): void {
      // A key frame is no measure of what follows it.
      if (vp8?.beginsKeyFrame) keyFrame = vp8.picture
      if (vp8?.picture !== keyFrame) road.count(vp8 ? vp8.layer : SOUND, packet.length, now)
      const isLate = vp8 && !isNew && !pictures.isAhead(vp8.picture)
      if (isWaiting && !isLate) {
        if (vp8 && !(vp8.beginsKeyFrame && canBegin(now))) return
        begin(rtp, vp8, now)
      }
      if (vp8?.picture === begun.picture) begun.bytes += packet.length
      const picture = vp8 ? placeOf(vp8, now) : 0
      if (vp8 && packets.isAhead(rtp.number)) isPictureOver = rtp.isLast
      const number = packets.take(rtp.number, picture !== LEFT_OUT)
      if (number !== LEFT_OUT && picture === LEFT_OUT) fillPlace(number, now)
      else if (number !== LEFT_OUT) {
        if (vp8) last.base = (vp8.base + baseShift) & 0xff
        last.timestamp = (rtp.timestamp + timestampShift) >>> 0
        last.type = rtp.type
        last.at = now
        sent.note(number, rtp.number, picture, last.base)
        if (vp8) road.pass(ssrc, packet.length, now, () => send(number))
        else send(number)
      }
      if (vp8 && rtp.isLast) fillUp(now)
    },
    /** To be called often, also while nothing comes. */
    fillUp,

    /** This packet holds nothing, or never comes. */
    skip(original: number, now: number): void {
      if (isWaiting) return
      const number = packets.take(original, false)
      if (number !== LEFT_OUT) fillPlace(number, now)
    },

    repeat(number: number, now: number): void {
      const packet = sent.has(number) ? history?.find(sent.original(number)) : undefined
      if (!packet) return
      const { vp8 } = history!
      if (kind === 'sound') {
        if (road.repeats.takeSmall(packet.length, now)) send(number, true)
      } else if (!layers.uses(vp8.layer)) {
        if (road.repeats.takeSmall(0, now)) sendNothing(number, true)
      } else {
        // Should it get lost again, the page would freeze before it could ask once more.
        const times = road.layer(ssrc, now) === ALL_LAYERS ? 2 : 1
        for (let time = 0; time < times && road.repeats.takePicture(packet.length); time += 1) {
          send(number, true)
        }
      }
    },

    /** Lets the page play pictures and sound in time with each other, and know that the sender is still there. */
    tellClock(clock: Clock): void {
      if (isNew) return
      const timestamp = (clock.timestamp + timestampShift) >>> 0
      road.tell(writeClock(scratch, ssrc, { ...clock, timestamp }, count.packets, count.bytes))
    },
  }
}
