import { randomBytes } from 'node:crypto'
import { expect, test } from 'vitest'
import { Frame, frame } from '../link.ts'
import { framesIn } from './frames.ts'
import { createLateness } from './lateness.ts'
import { createLine, createMemory, type Line, LOOK_EVERY_MS } from './line.ts'
import { Kind, MOST_BYTES } from './seal.ts'

const FRAME_MS = 20
const DELAY_MS = 40
const IP_BYTES = 28
const MOST_WAITING_MS = 300

type Weather = {
  /** Whether this datagram gets lost on its way to the listener, or the report on its way back. */
  loses(number: number, atMs: number): boolean
  frameBytes?: number
  /** What the way to the listener carries. The rest waits for a while, as in front of most lines. */
  kbitPerSecond?: number
}
type Heard = { count: number; road: 'datagram' | 'stream'; lateMs: number }

/** Somebody talks for ten seconds of a clock of its own. */
function talk({ loses, frameBytes = 100, kbitPerSecond = Number.POSITIVE_INFINITY }: Weather) {
  let now = 5000
  const due: { at: number; arrive(): void }[] = []
  const heard: Heard[] = []
  const latenessOf = createLateness()
  const said: { at: number; whole: Buffer }[] = []
  let bytes = 0
  let isFreeAt = 0
  const later = (arrive: () => void, from = now) => due.push({ at: from + DELAY_MS, arrive })

  function hear(body: Buffer, road: Heard['road']): void {
    const count = body.readUInt16BE()
    if (latenessOf(count, now) !== undefined)
      heard.push({ count, road, lateMs: now - (5000 + count * FRAME_MS) })
  }

  const [id, there, back] = [randomBytes(8), randomBytes(32), randomBytes(32)]
  let number = 0
  const endOf = (to: () => Line<null>) => {
    let room = Buffer.alloc(0)
    return {
      room: () => (room = Buffer.alloc(MOST_BYTES)),
      send(length: number) {
        const datagram = room.subarray(0, length)
        bytes = Math.max(bytes, length)
        if (loses(++number, now - 5000)) return
        if (to() === listener) {
          if (isFreeAt > now + MOST_WAITING_MS) return
          isFreeAt = Math.max(isFreeAt, now) + ((length + IP_BYTES) * 8) / kbitPerSecond
        }
        later(
          () => {
            const received = to().receive(datagram, now)
            if (received?.kind === Kind.voice)
              for (const { body } of framesIn(received.body)) hear(body, 'datagram')
          },
          Math.max(isFreeAt, now),
        )
      },
      isAmong: () => true,
      stream: (whole: Buffer) => void later(() => hear(whole.subarray(4), 'stream')),
      lately: () => said.filter(({ at }) => now - at <= 500).map(({ whole }) => whole),
    }
  }
  const speaker: Line<null> = createLine(
    { id, sealKey: there, openKey: back },
    endOf(() => listener),
    now,
  )
  const listener: Line<null> = createLine(
    { id, sealKey: back, openKey: there },
    endOf(() => speaker),
    now,
  )
  const remember = createMemory<null>()
  for (; now < 16_000; now += 1) {
    for (const one of due.splice(0)) one.at <= now ? one.arrive() : due.push(one)
    if (now % LOOK_EVERY_MS === 0) {
      speaker.look(now)
      listener.look(now)
    }
    const count = (now - 5000) / FRAME_MS
    if (!Number.isInteger(count) || count >= 500) continue
    const head = Buffer.of(count >> 8, count & 0xff)
    const whole = frame(Frame.voice, head, Buffer.alloc(frameBytes * speaker.speechSize))
    said.push({ at: now, whole })
    speaker.say([remember(whole, null, now)], now)
  }
  return { heard, mostBytes: bytes }
}

const isForbidden = (atMs: number) => atMs > 3000 && atMs < 6000
test.each<Weather & { when: string; lost: number; latestMs: number; streamed: [number, number] }>([
  { when: 'the line is good', loses: () => false, lost: 0, latestMs: 40, streamed: [1, 10] },
  {
    when: 'two of seven get lost together',
    loses: (number) => number % 7 < 2,
    // Before the first loss nothing is said again, and nothing follows the last one.
    lost: 2,
    latestMs: 100,
    streamed: [1, 80],
  },
  {
    when: 'datagrams are forbidden for a while',
    loses: (_, atMs) => isForbidden(atMs),
    lost: 0,
    // So long the speaker waits for a report. Later frames take the stream at once.
    latestMs: 520,
    streamed: [130, 200],
  },
  { when: 'there are no datagrams at all', loses: () => true, lost: 0, latestMs: 40, streamed: [500, 500] },
  {
    when: 'frames have no room for others beside them',
    loses: (number) => number % 5 === 0,
    frameBytes: 700,
    lost: 100,
    latestMs: 40,
    streamed: [1, 25],
  },
])('speech arrives when $when', ({ lost, latestMs, streamed, ...weather }) => {
  const { heard, mostBytes } = talk(weather)
  expect(new Set(heard.map(({ count }) => count)).size).toBe(heard.length)
  expect(500 - heard.length).toBeLessThanOrEqual(lost)
  expect(Math.max(...heard.map(({ lateMs }) => lateMs))).toBeLessThanOrEqual(latestMs)
  const count = heard.filter(({ road }) => road === 'stream').length
  expect(count).toBeGreaterThanOrEqual(streamed[0])
  expect(count).toBeLessThanOrEqual(streamed[1])
  expect(mostBytes).toBeLessThanOrEqual(MOST_BYTES)
})

/** That is enough for everything to be said three times. */
const once = (number: number) => number === 100
test.each<Weather & { when: string; lost: number; soonMs: number }>([
  { when: 'the line carries 128 kbit/s', kbitPerSecond: 128, loses: once, lost: 1, soonMs: 300 },
  { when: 'it carries 64', kbitPerSecond: 64, loses: once, lost: 9, soonMs: 400 },
  {
    when: 'it loses some, too',
    kbitPerSecond: 128,
    loses: (number) => number % 20 === 0,
    lost: 2,
    soonMs: 300,
  },
  // Alone in their datagrams, not even the smallest frames have room.
  { when: 'two people share 70', kbitPerSecond: 35, loses: once, lost: 50, soonMs: 400 },
])('speech gets smaller before it gets late when $when', ({ lost, soonMs, ...weather }) => {
  const { heard } = talk({ ...weather, frameBytes: 160 })
  const latest = (from: number, to: number) =>
    Math.max(...heard.flatMap(({ count, lateMs }) => (count >= from && count < to ? lateMs : [])))
  expect(500 - heard.length).toBeLessThanOrEqual(lost)
  expect(latest(0, 250)).toBeLessThanOrEqual(soonMs)
  expect(latest(250, 500)).toBeLessThanOrEqual(130)
})

test.each([
  { when: 'do not pass for voices that got lost', wayMs: 0 },
  // All comes as late as if the line carried nothing more.
  { when: 'arrive with them where the line is weak', wayMs: 300 },
])('while both talk, their reports $when', ({ wayMs }) => {
  let now = 5000
  let streamed = 0
  const due: { at: number; arrive(): void }[] = []
  const [id, there, back] = [randomBytes(8), randomBytes(32), randomBytes(32)]
  const endOf = (to: () => Line<null>) => {
    let room = Buffer.alloc(0)
    return {
      room: () => (room = Buffer.alloc(MOST_BYTES)),
      send(length: number) {
        const datagram = room.subarray(0, length)
        due.push({ at: now + wayMs, arrive: () => void to().receive(datagram, now) })
      },
      isAmong: () => true,
      stream() {
        // Until the first report there is only the stream.
        if (now > 7000) streamed += 1
      },
      lately: () => [],
    }
  }
  const ada: Line<null> = createLine(
    { id, sealKey: there, openKey: back },
    endOf(() => bert),
    now,
  )
  const bert: Line<null> = createLine(
    { id, sealKey: back, openKey: there },
    endOf(() => ada),
    now,
  )
  const whole = frame(Frame.voice, Buffer.alloc(100))
  for (; now < 12_000; now += FRAME_MS) {
    while (due[0] && due[0].at <= now) due.shift()!.arrive()
    for (const line of [ada, bert]) {
      if (now % LOOK_EVERY_MS === 0) line.look(now)
      line.say([{ frame: whole, listeners: null, before: [] }], now)
    }
  }
  expect([ada.lossShares, bert.lossShares]).toEqual(Array(2).fill({ there: 0, here: 0 }))
  expect(streamed).toBe(0)
})
