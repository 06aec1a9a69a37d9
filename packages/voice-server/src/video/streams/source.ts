import { advanceClock, type Clock, TICKS_PER_MS } from './clock.ts'
import type { AcceptedStream } from './contract.ts'
import { createHistory } from './history.ts'
import { createMissing } from './missing.ts'
import { createProbeSense } from './probes.ts'
import { writeKeyFrameRequest, writeLost } from './rtcp.ts'
import type { Rtp } from './rtp.ts'
import { scratch, written } from './scratch.ts'
import type { Section } from './section.ts'
import { createVp8, readVp8, type Vp8 } from './vp8.ts'

const ASK_AGAIN_MS = 300
/** A key frame costs everybody who watches, so those who only get still pictures all get the same ones. */
const STILL_MS = 1500
/** Encoders send somewhat more than they are told. */
const USED = 0.9
const MOST_PROBES = 200

export type Source = ReturnType<typeof createSource>

/**
 * A stream that a page sends, and the sections of other pages that get it. `ask` sends the page a message. `hasRoom` tells
 * whether the page may send a key frame: whoever comes and goes all the time must not make it send too much.
 */
export function createSource(
  { ssrc, kind, bitrate }: AcceptedStream,
  ask: (message: Buffer) => void,
  hasRoom: (now: number) => boolean,
) {
  const sections: Section[] = []
  const history = createHistory()
  const missing = createMissing({
    ask: (numbers) => ask(written(writeLost(scratch, ssrc, numbers))),
    giveUp(number) {
      skip(number, performance.now())
      if (kind === 'picture' && isNeeded(number)) losePicture()
    },
    giveUpAll: losePicture,
  })
  const isOnlyProbesMissing = createProbeSense()
  const vp8 = createVp8()
  let told: { clock: Clock; at: number } | undefined
  let askedAt = Number.NEGATIVE_INFINITY
  let keyFrameAt = Number.NEGATIVE_INFINITY
  let agreedBitrate = bitrate

  function skip(number: number, now: number): void {
    for (const section of sections) section.skip(number, now)
  }

  function losePicture(): void {
    for (const section of sections) section.losePicture()
  }

  function askForKeyFrame(now: number): void {
    if (now - askedAt < ASK_AGAIN_MS || !hasRoom(now)) return
    const isStillDue = now - keyFrameAt >= STILL_MS
    const isNeeded = sections.some(
      (section) => section.needsKeyFrame(now) || (isStillDue && section.wantsStill(now)),
    )
    if (!isNeeded) return
    askedAt = now
    ask(written(writeKeyFrameRequest(scratch, ssrc)))
  }

  /** Whether later pictures build upon the one that it belonged to. */
  function isNeeded(number: number): boolean {
    const neighbours = [(number - 1) & 0xffff, (number + 1) & 0xffff]
    return neighbours.some((neighbour) => history.find(neighbour) && history.vp8.layer === 0)
  }

  function skipNext(count: number, now: number): void {
    for (let left = Math.min(count, MOST_PROBES); left > 0; left -= 1) {
      const number = (missing.newest + 1) & 0xffff
      missing.took(number, now)
      skip(number, now)
    }
  }

  function pass(packet: Buffer, rtp: Rtp, picture: Vp8 | undefined, now: number): void {
    for (let place = 0; place < sections.length; place += 1) {
      const section = sections[place]!
      const wasWaiting = section.isWaiting()
      section.take(packet, rtp, picture, now)
      if (wasWaiting && !section.isWaiting()) begin(section, rtp.number, now)
    }
  }

  function begin(section: Section, first: number, now: number): void {
    if (told) section.tellClock(advanceClock(told.clock, now - told.at, TICKS_PER_MS[kind]))
    // Where the first packet of a key frame has come late, others of it are here already.
    for (let number = first; number !== missing.newest; ) {
      number = (number + 1) & 0xffff
      const packet = history.find(number)
      if (packet) section.take(packet, history.rtp, kind === 'picture' ? history.vp8 : undefined, now)
    }
  }

  return {
    kind,
    change(toBitrate: number): void {
      agreedBitrate = toBitrate
      for (const section of sections) section.agree(toBitrate / 8)
    },
    get bitrate() {
      return agreedBitrate
    },
    /** More than this nobody who watches could get. */
    usefulBitrate(): number {
      if (sections.length === 0) return agreedBitrate
      const room = Math.max(...sections.map((section) => section.room()))
      return Math.min(agreedBitrate, 8 * room * USED)
    },

    take(packet: Buffer, rtp: Rtp, now: number): void {
      if (history.has(rtp.number) || missing.isLongPast(rtp.number)) return
      const isSound = kind === 'sound'
      const isUseful = isSound
        ? rtp.payloadEnd > rtp.payloadStart
        : readVp8(packet, rtp.payloadStart, rtp.payloadEnd, vp8)
      // As if it had got lost: whatever is kept can still reach somebody who begins to watch.
      if (vp8.isTooLarge) return
      history.keep(rtp.number, packet)
      const gap = missing.before(rtp.number)
      if (gap >= 0 && !isSound && isOnlyProbesMissing(rtp, isUseful ? vp8 : undefined)) skipNext(gap, now)
      missing.took(rtp.number, now)
      if (!isSound && vp8.beginsKeyFrame) keyFrameAt = now
      if (isUseful) pass(packet, rtp, isSound ? undefined : vp8, now)
      else skip(rtp.number, now)
    },

    /** To be called often: whatever was asked for may have got lost. */
    askAgain(now: number): void {
      missing.askAgain(now)
      askForKeyFrame(now)
      for (const section of sections) section.fillUp(now)
    },

    tellClock(clock: Clock, now: number): void {
      told = { clock, at: now }
      for (const section of sections) section.tellClock(clock)
    },

    /** Shows it there until the answer is called. */
    show(section: Section, now: number): () => void {
      section.follow(history)
      section.agree(agreedBitrate / 8)
      sections.push(section)
      askForKeyFrame(now)
      return () => {
        const place = sections.indexOf(section)
        if (place < 0) return
        sections.splice(place, 1)
        section.agree(0)
      }
    },

    end(): void {
      for (const section of sections.splice(0)) section.agree(0)
    },
  }
}
