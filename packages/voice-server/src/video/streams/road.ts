import { eachArrival, readReportHead } from './arrival-report.ts'
import { type Congestion, createCongestion } from './congestion.ts'
import type { LineOptions } from './contract.ts'
import { ALL_LAYERS, STILL } from './layers.ts'
import { createPace } from './pace.ts'
import { createRates } from './rates.ts'
import { createRepeats } from './repeats.ts'
import { createRoom } from './room.ts'
import { writeTransportNumber } from './rtp.ts'
import { scratch, written } from './scratch.ts'
import { createTrial } from './trial.ts'

const REMEMBERED = 4096
/** What waited before a change has come by then, or never does. */
const SETTLED_AFTER_MS = 400
/** How much of what the line carries a layer may need before it is left out, and how much once it comes back. */
const FITS = { still: 1.1, again: 1 }
/** Only the lowest layer goes on when pictures wait so long, and none when it is much longer. */
const WAITS_MS = { short: 30, long: 200, tooLong: 600 }
/** A trial tells most on a free line. Where there is always something to send, that has to do. */
const FREE_WITHIN_MS = 300
/** Encoders send somewhat more than they are told, and so do repeats. */
const ENOUGH = 1.3

export type Road = ReturnType<typeof createRoad>

/**
 * All that goes to one page, under numbers of its own by which the page tells what has come. A line has no limit until it
 * chokes. From then on `room` knows how much it carries: pictures go out no faster, with as many layers as find room, and
 * now and then a trial shows whether it carries more.
 */
export function createRoad({ send, transportNumberId }: Pick<LineOptions, 'send' | 'transportNumberId'>) {
  const sentAt = new Float64Array(REMEMBERED)
  const sizes = new Uint16Array(REMEMBERED)
  const isRepeat = new Uint8Array(REMEMBERED)
  const rates = createRates()
  const congestion = createCongestion()
  /** What was agreed with the senders of all that is shown, in bytes a second. */
  const agreed = new Map<number, number>()
  const room = createRoom(() => agreedOfAll() * ENOUGH)
  const trial = createTrial()
  const pace = createPace(() => trial.rate || room.size, agreed)
  const repeats = createRepeats()
  const layers = new Map<number, number>()
  let next = 0
  let told = 0
  /** When the last packet was sent of which the page has told. */
  let toldUntil = 0
  let countsFrom = 0
  let brokenUntil = 0

  function come(number: number, atMs: number | undefined): void {
    if (isOld(number)) return
    told = (number + 1) & 0xffff
    const place = number % REMEMBERED
    // Of what comes twice, the page only tells once.
    if (atMs === undefined && isRepeat[place]) return
    const at = sentAt[place]!
    toldUntil = at
    trial.told(at, atMs, sizes[place]!)
    if (at < countsFrom) return
    if (atMs === undefined) congestion.lost(at)
    else congestion.came(at, atMs, sizes[place]!)
  }

  const isOld = (number: number) => ((number - told) & 0xffff) >= 0x8000
  const isFree = (now: number) => pace.waitMs(now) < WAITS_MS.short
  const agreedOfAll = () => [...agreed.values()].reduce((sum, one) => sum + one, 0)

  /** What was sent before tells nothing of how it is from now on. */
  function settle(afterMs: number, now: number): void {
    countsFrom = now + afterMs + SETTLED_AFTER_MS
    congestion.restart(countsFrom)
  }

  function choke({ carried, queueMs, isBroken }: Congestion, now: number): void {
    room.shrink(carried, now)
    // What waits on the line comes first.
    pace.pause(queueMs, now)
    // Pictures that lack so much go on sooner with a key frame than with all that is missing.
    if (isBroken) brokenUntil = now + queueMs
    settle(queueMs, now)
  }

  function endTrial(now: number): void {
    const carried = trial.end(toldUntil, congestion.usualLoss(), now)
    if (carried === undefined) return
    room.learn(carried, now)
    settle(0, now)
  }

  return {
    repeats,
    pass: pace.pass,
    /** The highest layer of pictures for which there is room in this place. */
    layer(ssrc: number, now: number): number {
      if (now < brokenUntil) return STILL
      let layer = layers.get(ssrc) ?? ALL_LAYERS
      while (layer > 0 && rates.upTo(layer, now) > room.size * FITS.still) layer -= 1
      while (layer < ALL_LAYERS && rates.upTo(layer + 1, now) <= room.size * FITS.again) layer += 1
      const waitMs = pace.waitMs(now, ssrc)
      if (waitMs > WAITS_MS.tooLong) layer = STILL
      else if (waitMs > WAITS_MS.long) layer = Math.min(layer, 0)
      layers.set(ssrc, layer)
      return layer
    },
    /** Whether a key frame can go now, or within `soonMs`. */
    canBegin(ssrc: number, now: number, soonMs: number = WAITS_MS.short): boolean {
      // Where nothing is sent any more, no report comes that would end it.
      endTrial(now)
      return pace.waitMs(now, ssrc) < soonMs && trial.rate === 0
    },
    /** How long it takes until everything that is shown has sent so much. */
    roundMs: (bytes: number) => ((bytes * agreed.size) / room.size) * 1000,

    /** Something is shown from now on for which this many bytes a second were agreed, or 0 when it ends. */
    agree(ssrc: number, bytesPerSecond: number): void {
      if (bytesPerSecond > 0) agreed.set(ssrc, bytesPerSecond)
      else agreed.delete(ssrc)
    },
    /** How much of it the page can get. */
    roomFor: (ssrc: number) => room.size * ((agreed.get(ssrc) ?? 0) / agreedOfAll()),

    /** A picture's packet passes, whether the page gets it or not. Sound has no layer. */
    count: rates.count,

    /** Sends the packet that has just been written. */
    send(bytes: number, now: number, isAgain: boolean): void {
      writeTransportNumber(scratch, transportNumberId, next)
      sentAt[next % REMEMBERED] = now
      sizes[next % REMEMBERED] = bytes
      isRepeat[next % REMEMBERED] = Number(isAgain)
      next = (next + 1) & 0xffff
      trial.sent(bytes)
      pace.sent(bytes, now)
      repeats.sent(bytes, congestion.hasQueue())
      send(written(bytes))
    },

    /** The same for what says something about packets. */
    tell: (bytes: number) => send(written(bytes)),

    /** How many bytes to send besides, with nothing in them, to find out whether the line carries more. */
    toFill(now: number): number {
      const most = room.toTry(isFree(now) ? now : now - FREE_WITHIN_MS)
      if (trial.rate === 0 && most > 0) trial.begin(most, now)
      return trial.missing(now) - pace.waitingBytes
    },

    /** The page tells what has come. Answers whether its line was cut. */
    report(packet: Buffer, start: number, end: number, now: number): boolean {
      const head = readReportHead(packet, start, end)
      if (!head) return false
      const last = (head.first + head.count - 1) & 0xffff
      const wasSent = ((next - 1 - last) & 0xffff) < REMEMBERED
      if (head.count === 0 || head.count > REMEMBERED || !wasSent || isOld(last)) return false
      eachArrival(packet, start, end, come)
      if (trial.rate > 0) {
        endTrial(now)
        return false
      }
      const state = congestion.judge(now)
      // What gets lost without a line tells nothing of how much it carries.
      if (state === 'cut') settle(0, now)
      else if (state && state !== 'well') choke(state, now)
      return state === 'cut'
    },

    end: pace.end,
  }
}
