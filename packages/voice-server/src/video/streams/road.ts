import { eachArrival, readReportHead } from './arrival-report.ts'
import { type Congestion, createCongestion } from './congestion.ts'
import type { LineOptions } from './contract.ts'
import { createRates } from './rates.ts'
import { createRepeats } from './repeats.ts'
import { writeTransportNumber } from './rtp.ts'
import { scratch, written } from './scratch.ts'
import { createSteps, STILL } from './steps.ts'

const REMEMBERED = 4096
/** Leaves something for what waits already. */
const FILLED = 0.85
/** Then so much waits already that pictures pause until it has come, and go on with a key frame. */
const LONG_QUEUE_MS = 150
const REST_MS = 50
/** What waited before a step has come by then, or never does. */
const SETTLED_AFTER_MS = 400

export type Road = ReturnType<typeof createRoad>

/** All that goes to one page, under numbers of its own by which the page tells what has come. */
export function createRoad({ send, transportNumberId }: Pick<LineOptions, 'send' | 'transportNumberId'>) {
  const sentAt = new Float64Array(REMEMBERED)
  const sizes = new Uint16Array(REMEMBERED)
  const rates = createRates()
  const congestion = createCongestion()
  const steps = createSteps()
  const repeats = createRepeats()
  let next = 0
  let told = 0
  let countsFrom = 0
  let restsUntil = 0

  function come(number: number, atMs: number | undefined): void {
    if (isOld(number)) return
    told = (number + 1) & 0xffff
    const place = number % REMEMBERED
    if (sentAt[place]! < countsFrom) return
    if (atMs === undefined) congestion.lost()
    else congestion.came(atMs - sentAt[place]!, sizes[place]!)
  }

  const isOld = (number: number) => ((number - told) & 0xffff) >= 0x8000

  function stepDown({ carried, queueMs, isBroken, isHopeless }: Congestion, now: number): void {
    let layer = Math.max(STILL, steps.layer - 1)
    while (layer > 0 && rates.upTo(layer, now) > carried * FILLED) layer -= 1
    if (layer === STILL && !isHopeless) layer = 0
    if (steps.layer > layer) steps.down(layer, now)
    // By now even more waits than was told.
    if (isBroken || queueMs > LONG_QUEUE_MS) restsUntil = now + 1.5 * queueMs + REST_MS
    countsFrom = Math.max(now, restsUntil) + SETTLED_AFTER_MS
    congestion.restart(countsFrom)
  }

  return {
    repeats,
    /** The highest layer of pictures for which there is room. */
    layer: (now: number) => (now < restsUntil ? STILL : steps.layer),

    /** Sends the packet that has just been written. Sound has no layer. */
    send(bytes: number, layer: number, now: number): void {
      writeTransportNumber(scratch, transportNumberId, next)
      sentAt[next % REMEMBERED] = now
      sizes[next % REMEMBERED] = bytes
      next = (next + 1) & 0xffff
      rates.count(layer, bytes, now)
      repeats.sent(bytes, congestion.hasQueue())
      send(written(bytes))
    },

    /** The same for what says something about packets. */
    tell: (bytes: number) => send(written(bytes)),

    /** The page tells what has come. */
    report(packet: Buffer, start: number, end: number, now: number): void {
      const head = readReportHead(packet, start, end)
      if (!head) return
      const last = (head.first + head.count - 1) & 0xffff
      const wasSent = ((next - 1 - last) & 0xffff) < REMEMBERED
      if (head.count === 0 || head.count > REMEMBERED || !wasSent || isOld(last)) return
      eachArrival(packet, start, end, come)
      const state = congestion.judge(now)
      if (state === 'well') steps.well(now)
      else if (state) stepDown(state, now)
    },
  }
}
