import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { CHANNELS } from '../device.ts'
import type { HeardFrame } from '../messages.ts'
import type { SoundCore } from '../sound.ts'
import { createSpeakers } from '../speakers.ts'
import { memoryDevices } from '../testing/memory-devices.ts'
import { createPlayers } from './players.ts'

/**
 * Mocks are moved above the imports, so what they share has to be hoisted as well. With room for
 * two channels, the player takes each voice for stereo.
 */
const { samples } = vi.hoisted(() => ({ samples: new Float32Array(960 * 2) }))
const MINUTE_MS = 60_000

/** In place of the codec: each frame sounds as the time at which it was said, and what is guessed as nothing. */
vi.mock('./decoder.ts', () => ({
  FRAME_SAMPLES: 960,
  MAX_PACKET_BYTES: 4000,
  decodedSamples: () => samples,
  createDecoder: () => ({
    // 30,000 ms become 0.25 and the whole minute 0.5, so no sample gets beyond 1.
    decode: (packet: Uint8Array) => samples.fill(new Float32Array(packet.buffer)[0]! / (2 * MINUTE_MS)),
    conceal: () => samples.fill(0),
    reset() {},
    close() {},
  }),
}))

/** What is made up while a frame is late counts as a gap. */
vi.mock('./periods.ts', () => ({
  MAX_REPEATED_SAMPLES: 2000,
  // Without a period the player falls back on `conceal`, whose silence can be told from speech.
  repeatPeriod: () => 0,
  // A hurried frame gets 5 ms shorter, so players can still make up for lost time here.
  leaveOutPeriod: () => 960 - 240,
}))

type Line = {
  /** How long the packet with a frame is on its way, beyond the shortest time. Infinity for one that gets lost. */
  travelMs(saidAt: number): number
  /** Datagrams, if nothing else is said. */
  road?(saidAt: number): HeardFrame['road']
  /** How much slower the speaker's clock runs than the listener's, in millionths. */
  clockPpm?: number
  latencyMs?: number
}
/**
 * A breath is sent like speech but is silent, so a player that is late may leave it out.
 */
type Speech = { runMs: number; pauseMs: number; isBreath?(saidAt: number): boolean }
const SENTENCES = { runMs: 3000, pauseMs: 600 }
const WORDS = { runMs: 300, pauseMs: 500 }
const MUSIC = { runMs: MINUTE_MS, pauseMs: 0 }
const LECTURE = { ...MUSIC, isBreath: (saidAt: number) => saidAt % 4000 > 3700 }
const isOnStream = (saidAt: number) => saidAt > 20_000 && saidAt < 30_000

/** Somebody speaks for a minute. Answers how late they are heard in the second half, and each gap in what they say. */
async function listen(
  { travelMs, road: roadOf = () => 'datagram', clockPpm = 0, latencyMs }: Line,
  speech: Speech,
) {
  const { clock, ears, openSoundSystem } = memoryDevices()
  ears.clockPpm = clockPpm
  const news = { counted() {}, player_changed() {} }
  const core = { now: clock.now, news, speakers: new Set(), taps: new Set() } as unknown as SoundCore
  const speakers = createSpeakers(core)
  onTestFinished(speakers.close)
  const players = createPlayers(core)
  players.register_client(1, { volume: 1, latencyMs: latencyMs ?? null }, 0)
  const stream = await openSoundSystem(() => {}).openOutput('ears', speakers.fill, () => {})
  await stream.start()

  const period = speech.runMs + speech.pauseMs
  // The first frame is said at 20, not at 0. With sentences a period lasts 3600 ms, so 3600 still
  // belongs to run 0 and 3620 begins run 1.
  const runOf = (saidAt: number) => Math.floor((saidAt - 20) / period)
  const lateMs: number[] = []
  const gapsMs: number[] = []
  let silentMs = 0
  let lastSaidAt = 0
  ears.sound = (block) => {
    // The last sample of a block is read, because a voice that begins has its full gain only
    // there. Rounding to 20 ms takes away small errors.
    const saidAt = Math.round((block.at(-CHANNELS)! * 2 * MINUTE_MS) / 20) * 20
    if (saidAt === 0) {
      silentMs += 10
      return
    }
    const isSameRun = runOf(saidAt) === runOf(lastSaidAt)
    // Silence between two runs is a pause and no gap. At first `lastSaidAt` is 0, which gives run
    // -1, so the wait for the first sound doesn't count either.
    if (isSameRun && silentMs > 0) gapsMs.push(silentMs)
    // Only the second half counts, when the players have had time to adapt to the line. Each frame
    // counts once, when it is first heard.
    if (saidAt > MINUTE_MS / 2 && saidAt !== lastSaidAt) lateMs.push(clock.now() - saidAt)
    silentMs = 0
    lastSaidAt = saidAt
  }

  // Repeated frames are the same objects, so each is handed over once, with whichever packet comes
  // first. A datagram that gets lost is made good by one of the next two.
  const hasCome = new Set<HeardFrame>()
  const arrive = (frames: HeardFrame[]) => {
    for (const frame of frames) if (!hasCome.has(frame)) players.heard(frame)
    for (const frame of frames) hasCome.add(frame)
  }
  let lastFrames: HeardFrame[] = []
  let arrivesAt = 0
  clock.run(20)
  for (let saidAt = 20; saidAt <= MINUTE_MS; saidAt += 20) {
    const inRun = (saidAt - 20) % period
    const road = roadOf(saidAt)
    // A new run repeats nothing of the one before.
    if (inRun === 0) lastFrames = []
    if (inRun <= speech.runMs) {
      const sound = speech.isBreath?.(saidAt) ? 0 : saidAt
      // The packet right after a run is empty, which tells the player that it is over: for the
      // first sentence that is the one at 3020. Music never gets there, since its period is no
      // longer than its run.
      const data = new Uint8Array(Float32Array.from(inRun < speech.runMs ? [sound] : []).buffer)
      const frame = { clientId: 1, isWhisper: false, codec: 4, count: saidAt / 20, data, road }
      // A datagram repeats the two frames before. On a stream nothing overtakes.
      lastFrames = road === 'datagram' ? [...lastFrames.slice(-2), frame] : [frame]
      const frames = lastFrames
      const arrives = saidAt + travelMs(saidAt)
      // On a stream a frame waits for those before it: if one arrives at 500, the next can't
      // arrive at 480.
      arrivesAt = road === 'datagram' ? arrives : Math.max(arrivesAt, arrives)
      if (arrivesAt < Infinity) clock.later(arrivesAt - clock.now(), () => arrive(frames))
    }
    clock.run(20)
  }
  // What is still on its way or waiting gets another second to be heard.
  clock.run(1000)
  return { lateMs: lateMs.reduce((sum, ms) => sum + ms, 0) / lateMs.length, gapsMs }
}

let lastThrow: number
// The same for each line.
beforeEach(() => {
  lastThrow = 7
})
function dice(): number {
  // The product stays far below 2^53, so it is exact, and the throws are the same each time.
  lastThrow = (lastThrow * 48_271) % 0x7fffffff
  return lastThrow / 0x7fffffff
}
const unrest = (mostMs: number) => () => mostMs * dice()

test.each<{
  when: string
  line: Line
  speech?: Speech
  lateMs: number
  gaps?: { count: number; longestMs: number }
}>([
  { when: 'the line is perfect', line: { travelMs: () => 0 }, lateMs: 30 },
  { when: 'packets are up to 20 ms late', line: { travelMs: unrest(20) }, lateMs: 45 },
  { when: 'there are only words', line: { travelMs: unrest(20) }, speech: WORDS, lateMs: 45 },
  {
    when: 'words come with the 100 ms before them',
    line: { travelMs: (saidAt) => Math.max(0, 100 - ((saidAt - 20) % 800)) },
    speech: WORDS,
    lateMs: 100,
  },
  {
    when: 'three frames come at a time',
    line: { travelMs: (saidAt) => 40 - (saidAt % 60) },
    lateMs: 70,
  },
  { when: 'it is music without an end', line: { travelMs: unrest(20) }, speech: MUSIC, lateMs: 45 },
  {
    when: 'their clock is slow',
    line: { travelMs: unrest(20), clockPpm: 1000 },
    speech: MUSIC,
    lateMs: 45,
    gaps: { count: 3, longestMs: 20 },
  },
  { when: 'their clock is fast', line: { travelMs: unrest(20), clockPpm: -1000 }, speech: MUSIC, lateMs: 45 },
  {
    when: 'one packet in twenty gets lost',
    line: { travelMs: () => (dice() < 0.05 ? Infinity : 20 * dice()) },
    lateMs: 60,
    gaps: { count: 3, longestMs: 20 },
  },
  {
    when: 'the line is dead for a moment every five seconds',
    line: { travelMs: (saidAt) => Math.max(0, 150 - (saidAt % 5000)) },
    lateMs: 170,
    gaps: { count: 6, longestMs: 150 },
  },
  {
    when: 'datagrams were forbidden for ten seconds',
    line: {
      // All that is said from 20,020 to 20,320 arrives together at 20,330. Lateness is measured
      // after 30,000, so the latency must have come down again by then.
      travelMs: (saidAt) => (isOnStream(saidAt) ? Math.max(0, 20_330 - saidAt) : 0),
      road: (saidAt) => (isOnStream(saidAt) ? 'stream' : 'datagram'),
    },
    lateMs: 45,
    gaps: { count: 1, longestMs: 330 },
  },
  {
    when: 'the stream stands in at the beginning of each sentence',
    line: { travelMs: () => 0, road: (saidAt) => ((saidAt - 20) % 3600 < 200 ? 'stream' : 'datagram') },
    lateMs: 30,
  },
  {
    when: 'the line was dead for a moment in a long lecture',
    line: { travelMs: (saidAt) => (isOnStream(saidAt) ? Math.max(0, 20_400 - saidAt) : 0) },
    speech: LECTURE,
    lateMs: 60,
    gaps: { count: 20, longestMs: 400 },
  },
  {
    when: 'there is only an uneven stream',
    line: { travelMs: unrest(100), road: () => 'stream' },
    lateMs: 220,
  },
  { when: 'people have chosen a latency', line: { travelMs: () => 0, latencyMs: 250 }, lateMs: 250 },
])('a voice is at most $lateMs ms late when $when', async ({ line, speech = SENTENCES, lateMs, gaps }) => {
  const heard = await listen(line, speech)
  expect(heard.lateMs).toBeLessThanOrEqual(lateMs)
  // Breaths within a run are silent and count here too, which is why the lecture, with one every
  // four seconds, may have 20 gaps. A row without `gaps` allows none.
  expect(heard.gapsMs.length).toBeLessThanOrEqual(gaps?.count ?? 0)
  expect(Math.max(0, ...heard.gapsMs)).toBeLessThanOrEqual(gaps?.longestMs ?? 0)
})
