import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createLine } from './line.ts'
import { MOST_PADDING, WRITTEN_BEFORE_PAYLOAD, writeRtpHeader } from './rtp.ts'
import { createSharer } from './testing/sharer.ts'
import { createViewer } from './testing/viewer.ts'
import { createWeather, type Weather } from './testing/weather.ts'

const BITRATE = 4_000_000
const SSRC = 4_000_000_000
const AS = 77
/** Only trials send packets that are so long and hold nothing. */
const FILLING_BYTES = WRITTEN_BEFORE_PAYLOAD + MOST_PADDING

const endings: (() => void)[] = []

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  for (const end of endings.splice(0)) end()
  vi.clearAllTimers()
  vi.useRealTimers()
})

/** Somebody shares 60 frames a second, unless `content` says otherwise. */
function share(ssrc = SSRC, content?: Parameters<typeof createSharer>[2]) {
  const sharer = createSharer(ssrc, BITRATE, content)
  const up = createWeather((packet) => line.take(packet))
  const overloaded = vi.fn()
  const line = createLine({ ...sharer, send: sharer.hear, overloaded })
  sharer.connect(up.send)
  line.accept([{ ssrc, kind: 'picture', bitrate: BITRATE }])
  setInterval(sharer.draw, sharer.frameMs)
  setInterval(sharer.sendNext, 1)
  endings.push(line.end)
  return { ssrc, line, sharer, up, overloaded }
}

/** Somebody with places for so many pictures. */
function connectViewer(places = 1) {
  const viewers = Array.from({ length: places }, (_, place) => createViewer(AS + place))
  const down = createWeather((packet) => {
    for (const viewer of viewers) viewer.hear(packet)
  })
  const line = createLine({ ...viewers[0]!, send: (packet) => down.send(packet), overloaded() {} })
  for (const viewer of viewers) {
    viewer.connect(line)
    setInterval(viewer.report, viewer.reportMs)
  }
  endings.push(line.end)

  return {
    line,
    down,
    show: (
      { line: from, ssrc }: ReturnType<typeof share>,
      place = 0,
      kind: 'picture' | 'sound' = 'picture',
    ) => line.show({ from, ssrc, kind, as: AS + place }),
    async watch(seconds: number) {
      await vi.advanceTimersByTimeAsync(seconds * 1000)
      return this.seen(seconds)
    },
    /** How many pictures were seen in a second, and how long the longest was on screen, in the last few seconds. */
    seen(seconds: number, place = 0) {
      const since = performance.now() - seconds * 1000
      const times = [since, ...viewers[place]!.shownAt.filter((at) => at > since), performance.now()]
      const freezes = times.slice(1).map((at, before) => at - times[before]!)
      return { rate: Math.round((times.length - 2) / seconds), freezeMs: Math.max(...freezes) }
    },
  }
}

const FINE = { rate: 60, freezeMs: 100 }
const WEAK = { kbps: 2000, queueMs: 2000 }
test.each<{ line: string; up?: Weather; down?: Weather; isAlone?: boolean; rate: number; freezeMs: number }>([
  { line: 'loses 3 % on the way to the viewer', down: { lostShare: 0.03 }, ...FINE },
  { line: 'loses 3 % on the way from the sharer', up: { lostShare: 0.03 }, ...FINE },
  { line: 'loses 20 %, however little it has to carry', down: { lostShare: 0.2 }, rate: 40, freezeMs: 500 },
  { line: 'carries 2 Mbit/s, and loses what is too much', down: { kbps: 2000 }, rate: 15, freezeMs: 1000 },
  { line: 'carries 2 Mbit/s, and lets what is too much wait', down: WEAK, rate: 15, freezeMs: 500 },
  { line: 'carries 1 Mbit/s, enough for still pictures', down: { kbps: 1000 }, rate: 1, freezeMs: 2500 },
  {
    line: 'carries 450 kbit/s, and nobody else needs more',
    down: { kbps: 450 },
    isAlone: true,
    rate: 40,
    freezeMs: 2000,
  },
])('a line that $line', async ({ up = {}, down = {}, isAlone = false, rate, freezeMs }) => {
  const ada = share()
  const [bert, cara] = [connectViewer(), connectViewer()]
  bert.show(ada)
  if (!isAlone) cara.show(ada)
  expect(await bert.watch(3)).toMatchObject({ rate: expect.toSatisfy((seen) => seen >= 60) })

  ada.up.change(up)
  bert.down.change(down)
  const weak = await bert.watch(20)
  const beside = cara.seen(20)
  ada.up.change({})
  bert.down.change({})
  await bert.watch(15)
  const fine = await bert.watch(5)
  expect(weak.rate).toBeGreaterThanOrEqual(rate)
  expect(weak.freezeMs).toBeLessThan(freezeMs)
  if (!isAlone) expect(beside.rate).toBeGreaterThanOrEqual(60)
  expect(fine.rate).toBeGreaterThanOrEqual(60)
  expect(ada.overloaded).not.toHaveBeenCalled()
})

test.each([
  { when: 'two come at the same moment', pictures: 2, kbps: 2000, freezeMs: 4000 },
  { when: 'each needs a second', pictures: 3, kbps: 300, freezeMs: 6000 },
  { when: 'one needs four seconds', pictures: 1, kbps: 300, keyFrameTimes: 10, freezeMs: 6000 },
])(
  'still pictures all change where $when, and move on a better line',
  async ({ pictures, kbps, keyFrameTimes, freezeMs }) => {
    const [bert, cara] = [connectViewer(pictures), connectViewer(pictures)]
    for (let place = 0; place < pictures; place += 1) {
      const sharer = share(SSRC + place, { keyFrameTimes })
      sharer.up.change({ delayMs: 40 + 15 * place })
      for (const viewer of [bert, cara]) viewer.show(sharer, place)
    }
    const seen = (seconds: number) =>
      Array.from({ length: pictures }, (_, place) => bert.seen(seconds, place))
    bert.down.change({ kbps, queueMs: 1000 })
    await bert.watch(25)
    const weak = seen(15)
    bert.down.change({})
    await bert.watch(15)
    expect(Math.max(...weak.map((picture) => picture.freezeMs))).toBeLessThan(freezeMs)
    expect(Math.min(...seen(5).map(({ rate }) => rate))).toBeGreaterThanOrEqual(60)
  },
)

test.each([
  { what: 'a text', content: { fps: 15, keyFrameTimes: 6 } },
  { what: 'a busy picture', content: { fps: 15, leastBitrate: 1_500_000 } },
])('$what moves as before within ten seconds after a weak moment', async ({ content }) => {
  const ada = share(SSRC, content)
  const [bert, cara] = [connectViewer(), connectViewer()]
  for (const viewer of [bert, cara]) viewer.show(ada)
  await bert.watch(5)
  bert.down.change({ kbps: 1000, queueMs: 1000 })
  await bert.watch(15)
  bert.down.change({})
  await bert.watch(10)
  expect((await bert.watch(5)).rate).toBeGreaterThanOrEqual(content.fps)
})

test.each([
  { whose: 'the viewer', seconds: 0.5 },
  { whose: 'the viewer', seconds: 2 },
  { whose: 'the sharer', seconds: 1 },
])('pictures move as before once the line of $whose is back after $seconds s', async ({ whose, seconds }) => {
  const ada = share()
  const bert = connectViewer()
  bert.show(ada)
  await bert.watch(5)
  const { change } = whose === 'the sharer' ? ada.up : bert.down
  change({ lostShare: 1 })
  await bert.watch(seconds)
  change({})
  await bert.watch(1)
  expect((await bert.watch(2)).rate).toBeGreaterThanOrEqual(60)
})

test('a picture is seen though the one before it ended while more was tried', async () => {
  const [ada, cara] = [share(), share(SSRC + 1)]
  const bert = connectViewer()
  const end = bert.show(ada)
  await bert.watch(3)
  bert.down.change({ kbps: 2000 })
  const passed = vi.spyOn(bert.down, 'send')
  const isTried = () => passed.mock.calls.some(([packet]) => packet.length === FILLING_BYTES)
  for (let left = 1000; left > 0 && !isTried(); left -= 1) await bert.watch(0.01)
  expect(isTried()).toBe(true)
  end()
  bert.down.change({})
  await bert.watch(2)
  bert.show(cara)
  expect((await bert.watch(5)).rate).toBeGreaterThan(0)
})

test('another picture goes on in the same section, and only who comes needs a key frame', async () => {
  const [ada, cara] = [share(), share(SSRC + 1)]
  const bert = connectViewer()
  const end = bert.show(ada)
  await bert.watch(2)
  end()
  bert.show(cara)
  expect(await bert.watch(2)).toMatchObject({ rate: expect.toSatisfy((seen) => seen >= 59) })
  const dora = connectViewer()
  dora.show(cara)
  expect((await dora.watch(2)).rate).toBeGreaterThanOrEqual(59)
  expect([ada.sharer.keyFrames(), cara.sharer.keyFrames()]).toEqual([1, 3])
})

test('who sends far more than was agreed is told of, and gets no more by beginning anew', async () => {
  const seconds = 60
  const agreed = BITRATE / 10
  const ada = share()
  const bert = connectViewer()
  const passed = vi.spyOn(bert.down, 'send')
  for (let second = 0; second < seconds; second += 1) {
    ada.line.accept([])
    ada.line.accept([{ ssrc: SSRC, kind: 'picture', bitrate: agreed }])
    bert.show(ada)
    await bert.watch(1)
  }
  expect(ada.overloaded).toHaveBeenCalledWith(SSRC)
  const bytes = passed.mock.calls.reduce((sum, [packet]) => sum + packet.length, 0)
  expect((bytes * 8) / seconds).toBeLessThan(agreed * 2.5)
})

test('whoever comes and goes all the time makes nobody else send too much', async () => {
  const ada = share(SSRC, { keyFrameTimes: 30 })
  const [bert, eve] = [connectViewer(), connectViewer()]
  bert.show(ada)
  for (let times = 0; times < 100; times += 1) {
    const end = eve.show(ada)
    await eve.watch(0.35)
    end()
  }
  expect(ada.overloaded).not.toHaveBeenCalled()
  expect(bert.seen(5).rate).toBeGreaterThanOrEqual(30)
})

test.each<{ what: string; sent: [number: number, width: number, height: number][]; seen: number[] }>([
  { what: 'of the largest screens', sent: [[5, 3840, 2160]], seen: [3840] },
  { what: 'not of a size that fills the memory', sent: [[5, 16_383, 12_000]], seen: [] },
  {
    what: 'nor one that has overtaken another',
    sent: [
      [6, 16_383, 12_000],
      [5, 640, 480],
    ],
    seen: [640],
  },
])('people get pictures $what', async ({ sent, seen }) => {
  const ada = share()
  const bert = connectViewer()
  bert.show(ada)
  const passed = vi.spyOn(bert.down, 'send')
  const drawn = new Promise<Buffer>((resolve) => ada.sharer.connect(resolve))
  await bert.watch(0.1)
  const widthAt = WRITTEN_BEFORE_PAYLOAD + 12
  for (const [number, width, height] of sent) {
    const packet = Buffer.from(await drawn)
    packet.writeUInt16BE(number, 2)
    packet.writeUInt16LE(width, widthAt)
    packet.writeUInt16LE(height, widthAt + 2)
    ada.line.take(packet)
  }
  await bert.watch(1)
  const widths = passed.mock.calls.map(
    ([packet]) => packet.length > widthAt + 2 && packet.readUInt16LE(widthAt),
  )
  expect(widths.filter(Boolean)).toEqual(seen)
})

test('no picture goes on that the encryption would take for a report', async () => {
  const ada = share()
  const bert = connectViewer()
  bert.show(ada)
  ada.sharer.connect((packet) => {
    packet[1] = 72
    ada.line.take(packet)
  })
  const passed = vi.spyOn(bert.down, 'send')
  await bert.watch(1)
  expect(passed).not.toHaveBeenCalled()
})

test('a page that sends under ever new numbers is told of', () => {
  const ada = share()
  const packet = Buffer.alloc(WRITTEN_BEFORE_PAYLOAD)
  for (let ssrc = 0; ssrc < 2000; ssrc += 1) {
    writeRtpHeader(packet, 120, true, ssrc, 1, 1)
    ada.line.take(packet)
  }
  expect(ada.overloaded).toHaveBeenCalledWith(undefined)
})

test('sound without end fills no line', async () => {
  const ada = share()
  ada.line.accept([])
  ada.line.accept([
    { ssrc: SSRC, kind: 'sound', bitrate: BITRATE / 10 },
    { ssrc: SSRC + 1, kind: 'picture', bitrate: BITRATE },
  ])
  const bert = connectViewer()
  const passed = vi.spyOn(bert.down, 'send')
  bert.show(ada, 0, 'sound')
  await bert.watch(10)
  const bytes = passed.mock.calls.reduce((sum, [packet]) => sum + packet.length, 0)
  expect((bytes * 8) / 10).toBeLessThan(BITRATE / 4)
  expect(ada.overloaded).toHaveBeenCalledWith(SSRC)
})

test('a picture without end leaves the others their part of a weak line', async () => {
  const [ada, eve] = [share(), share(SSRC + 1, { leastBitrate: BITRATE })]
  const bert = connectViewer(2)
  bert.show(ada)
  bert.show(eve, 1)
  await bert.watch(2)
  eve.sharer.connect((packet) => {
    if (packet.length < 100) return
    packet[1]! &= 0x7f
    packet.set([0x80, 0xe0, 0x80, 0, 0, 0], WRITTEN_BEFORE_PAYLOAD)
    eve.line.take(packet)
  })
  bert.down.change({ kbps: BITRATE / 1000 })
  await bert.watch(10)
  expect((await bert.watch(10)).rate).toBeGreaterThanOrEqual(15)
})

test('many pictures come in time on a weak line', async () => {
  const [bert, cara] = [connectViewer(4), connectViewer(4)]
  const sharers = [0, 1, 2, 3].map((place) => {
    const sharer = share(SSRC + place)
    for (const viewer of [bert, cara]) viewer.show(sharer, place)
    return sharer
  })
  bert.down.change({ kbps: 5000 })
  await bert.watch(10)
  for (const { sharer } of sharers) sharer.connect(() => {})
  await bert.watch(1)
  expect((await bert.watch(5)).rate).toBe(0)
})

test('a place for pictures still is one after a sound that was named as a picture', async () => {
  const [eve, ada] = [share(), share(SSRC + 1)]
  eve.line.accept([])
  eve.line.accept([
    { ssrc: SSRC, kind: 'sound', bitrate: BITRATE },
    { ssrc: SSRC, kind: 'picture', bitrate: BITRATE },
  ])
  const bert = connectViewer()
  const end = bert.show(eve)
  await bert.watch(1)
  end()
  bert.show(ada)
  expect((await bert.watch(2)).rate).toBeGreaterThanOrEqual(59)
})

test('whatever a stranger sends, nothing throws', () => {
  const ada = share()
  const bert = connectViewer()
  bert.show(ada)
  const packets: Buffer[] = []
  ada.sharer.connect((packet) => void packets.push(packet))
  vi.advanceTimersByTime(50)
  ada.sharer.connect(() => {})
  const report = Buffer.from(
    '8fcd0008000000010000000900010fff000000002fff2fff2fff2fff2fff2fff2fff2fff',
    'hex',
  )
  const lost = Buffer.from('81cd0003000000010000004d0000ffff', 'hex')
  packets.push(report, lost)
  let random = 7
  for (let round = 0; round < 30_000; round += 1) {
    random = (random * 48_271) % 0x7fffffff
    const original = packets[random % packets.length]!
    const packet = Buffer.from(original.subarray(0, random % 3 === 0 ? random % 40 : original.length))
    if (packet.length > 0) packet[(random >> 8) % Math.min(30, packet.length)] = random >> 16
    for (const line of [ada.line, bert.line]) line.take(packet)
    if (round % 100 === 0) vi.advanceTimersByTime(50)
  }
})
