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
/** With more, pictures pause until it has come, and go on with a key frame. */
const LONG_QUEUE_MS = 150
const REST_MS = 50
const LONGEST_REST_MS = 2000
/** What waited before a change has come by then, or never does. */
const SETTLED_AFTER_MS = 400
/** Pictures may take so much of what the line carries for sure: all of it, and a still picture leaves half for sound. */
const USED = { moving: 1.1, still: 0.5 }
/** How much more than that a layer may need before it is left out, and how much less before it comes back. */
const KEEPS = 1.15
const COMES_BACK = 0.95
/** Only the lowest layer goes on when so much waits to be sent, and none when it is much more. */
const WAITS_MS = { long: 200, tooLong: 800 }
/** Encoders send somewhat more than they are told, and so do repeats. */
const ENOUGH = 1.3
const NEVER = -1

export type Road = ReturnType<typeof createRoad>

/** All that goes to one page, under numbers of its own by which the page tells what has come. */
export function createRoad({ send, transportNumberId }: Pick<LineOptions, 'send' | 'transportNumberId'>) {
  const sentAt = new Float64Array(REMEMBERED)
  const sizes = new Uint16Array(REMEMBERED)
  const rates = createRates()
  const congestion = createCongestion()
  const room = createRoom()
  const trial = createTrial()
  const pace = createPace(() => room.size * (layer === STILL ? USED.still : USED.moving))
  const repeats = createRepeats()
  /** What was agreed with the senders of all that is shown, in bytes a second. */
  const agreed = new Map<number, number>()
  let layer = ALL_LAYERS
  let next = 0
  let told = 0
  let countsFrom = 0
  let restsUntil = 0
  let tried = 0

  function come(number: number, atMs: number | undefined): void {
    if (isOld(number)) return
    told = (number + 1) & 0xffff
    const place = number % REMEMBERED
    const at = sentAt[place]!
    if (at === NEVER) return
    const waits = atMs === undefined ? undefined : congestion.waited(atMs - at)
    const outcome = trial.told(number, waits)
    if (outcome === 'carried') room.grow(tried, agreedOfAll() * ENOUGH)
    else if (outcome) room.stay(performance.now())
    if (at < countsFrom) return
    if (atMs === undefined) congestion.lost()
    else congestion.came(atMs, waits!, sizes[place]!)
  }

  const isOld = (number: number) => ((number - told) & 0xffff) >= 0x8000
  const agreedOfAll = () => [...agreed.values()].reduce((sum, one) => sum + one, 0)

  /** A still picture comes through first. */
  const canTry = () => layer !== STILL || pace.waitMs() === 0

  function choke({ carried, queueMs, isBroken }: Congestion, now: number): void {
    // What was too much ends with the trial.
    if (trial.rate > 0) {
      trial.stop()
      room.stay(now)
    } else {
      room.shrink(carried, now)
      if (isBroken || queueMs > LONG_QUEUE_MS) {
        // A queue that loses packets is full. Any other one has grown since.
        const waitsMs = isBroken ? queueMs : (bytesOnWay() / carried) * 1000
        restsUntil = now + Math.min(LONGEST_REST_MS, waitsMs) + REST_MS
      }
    }
    countsFrom = Math.max(now, restsUntil) + SETTLED_AFTER_MS
    congestion.restart(countsFrom)
  }

  /** What the page has not told of yet. */
  function bytesOnWay(): number {
    let bytes = 0
    for (let number = told; number !== next; number = (number + 1) & 0xffff)
      bytes += sizes[number % REMEMBERED]!
    return bytes
  }

  function chooseLayer(now: number): void {
    const waitMs = pace.waitMs()
    while (layer > STILL && rates.upTo(layer, now) > room.size * KEEPS) layer -= 1
    while (layer < ALL_LAYERS && rates.upTo(layer + 1, now) <= room.size * COMES_BACK) layer += 1
    if (waitMs > WAITS_MS.tooLong) layer = STILL
    else if (waitMs > WAITS_MS.long) layer = Math.min(layer, 0)
  }

  return {
    repeats,
    pace,
    /** The highest layer of pictures for which there is room. */
    layer(now: number): number {
      if (now < restsUntil) return STILL
      chooseLayer(now)
      return layer
    },
    /** Whether a key frame can go now. */
    canBegin: (now: number) => now >= restsUntil && pace.waitMs() === 0 && trial.rate === 0,

    /** Something is shown from now on for which this many bytes a second were agreed, or 0 when it ends. */
    agree(ssrc: number, bytesPerSecond: number): void {
      if (bytesPerSecond > 0) agreed.set(ssrc, bytesPerSecond)
      else agreed.delete(ssrc)
    },
    /** How much of it the page can get. */
    roomFor: (ssrc: number) => room.size * ((agreed.get(ssrc) ?? 0) / agreedOfAll()),

    /** A picture's packet passes, whether the page gets it or not. Sound has no layer. */
    count: rates.count,

    /** Sends the packet that has just been written. A copy tells nothing: the page takes only the first. */
    send(bytes: number, now: number, isCopy = false): void {
      writeTransportNumber(scratch, transportNumberId, next)
      sentAt[next % REMEMBERED] = isCopy ? NEVER : now
      sizes[next % REMEMBERED] = bytes
      trial.sent(next, bytes, now)
      next = (next + 1) & 0xffff
      repeats.sent(bytes, congestion.hasQueue())
      send(written(bytes))
    },

    /** The same for what says something about packets. */
    tell: (bytes: number) => send(written(bytes)),

    /** How many bytes to send besides, with nothing in them, to find out whether the line carries more. */
    toFill: (now: number) => (pace.waitMs() > 0 ? 0 : trial.missing(now)),

    /** The page tells what has come. */
    report(packet: Buffer, start: number, end: number, now: number): void {
      const head = readReportHead(packet, start, end)
      if (!head) return
      const last = (head.first + head.count - 1) & 0xffff
      const wasSent = ((next - 1 - last) & 0xffff) < REMEMBERED
      if (head.count === 0 || head.count > REMEMBERED || !wasSent || isOld(last)) return
      eachArrival(packet, start, end, come)
      const state = congestion.judge(now)
      if (state && state !== 'well') choke(state, now)
      else if (trial.rate === 0 && now >= countsFrom && canTry() && room.toTry(now) > 0) {
        tried = room.toTry(now)
        trial.begin(tried, now)
      }
    },

    end: pace.end,
  }
}
