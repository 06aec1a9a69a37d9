/*
 * Runs the whole sound loop on devices in memory and checks which frames leave for whom, how loud
 * they are and how they are counted. Time passes only when a test runs the clock of those devices,
 * so 100 ms of it are five frames of 20 ms. A test sets what the mouth gives, opens or closes the
 * gate, runs the clock and then looks at what `say` has collected. What depends on real loading or
 * on promises is awaited with `soon`.
 */
import { fileURLToPath } from 'node:url'
import { isDeepStrictEqual } from 'node:util'
import { createDecoder } from '@brondal/opus/decoder.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Block } from '../device.ts'
import type { AudioNews, MicrophoneSettings, SpokenFrame } from '../messages.ts'
import { createSoundLoop } from '../sound-loop.ts'
import { decodeSoundFile } from '../sounds/decode-file.ts'
import { temporaryFile, wavBytes } from '../sounds/testing.ts'
import { memoryDevices } from '../testing/memory-devices.ts'
import { loudness, tone } from '../testing/sounds.ts'

const SETTINGS: MicrophoneSettings = {
  volume: 1,
  voiceActivation: null,
  noiseSuppressionStrength: 0,
  autoGain: false,
  echoCancellation: false,
}
const silence = () => {}

/** Somebody who hums into a microphone, and what leaves for the others. The gate has been closed once. */
async function open(settings: Partial<MicrophoneSettings> = {}) {
  const devices = memoryDevices()
  devices.mouth.sound = tone(300)
  const said: SpokenFrame[] = []
  const levels: number[] = []
  let isTalking = false
  const heardNews: Partial<AudioNews> = {
    own_talking(to) {
      isTalking = to
    },
    level: (percent) => levels.push(percent),
  }
  // The loop may tell any news: what a test does not listen to gets a function that does nothing.
  const news = new Proxy(heardNews, {
    get: (known, name) => Reflect.get(known, name) ?? silence,
  }) as AudioNews
  const loop = createSoundLoop({
    now: devices.clock.now,
    news,
    loadBackend: async () => devices.openSoundSystem,
  })
  onTestFinished(loop.end)
  loop.configure_microphone({ ...SETTINGS, ...settings })
  await loop.set_capture_device('mouth')
  await loop.set_playback_device('ears')
  // Binding counts as closing number 1, so openings that name decision 1 are valid until a test
  // closes the gate with 2.
  loop.bind({ say: (frame) => said.push(frame) }, 1)

  return {
    ...devices,
    loop,
    levels,
    isTalking: () => isTalking,
    /** Whom each run since the last time was for, and how many frames it had. The last one may go on. */
    takeRuns() {
      const runs: { audience: unknown; frames: number; isOver: boolean }[] = []
      // Taking the frames out empties the list, so the next call tells only of what came since.
      for (const { audience, data } of said.splice(0)) {
        // A new run begins with the first frame, after an end, or when the audience changes. A run
        // whose audience changed without an end frame keeps `isOver: false`.
        if (runs.at(-1)?.isOver !== false || !isDeepStrictEqual(runs.at(-1)?.audience, audience))
          runs.push({ audience, frames: 0, isOver: false })
        const run = runs.at(-1)!
        if (data.length > 0) run.frames += 1
        else run.isOver = true
      }
      return runs
    },
    said,
  }
}
const toChannel = { audience: 'channel', decision: 1 } as const
const whisperTo = (...clientIds: number[]) => ({ clientIds, channelIds: [] })

test('nobody hears what is said after the gate has closed, even while the microphone opens', async () => {
  const { loop, mouth, clock, takeRuns, isTalking } = await open()
  const starting = Promise.withResolvers<void>()
  // Holds the start of the microphone back, so that the gate closes while the opening still waits
  // for it.
  mouth.ready = starting.promise
  const opening = loop.open_gate(toChannel, 0)
  loop.close_gate(2)
  starting.resolve()
  await opening
  clock.run(100)
  // Decided before the gate closed.
  await loop.open_gate(toChannel, 0)
  clock.run(100)
  expect(takeRuns()).toEqual([])

  // The last closing was 2, and this decision knows of it, so the gate opens again.
  await loop.open_gate({ audience: 'channel', decision: 2 }, 0)
  clock.run(100)
  expect(isTalking()).toBe(true)
  loop.close_gate(3)
  // The clock has not run since the closing: the frame that ends the speech leaves at once, and
  // not with a later block.
  expect(takeRuns()).toEqual([{ audience: 'channel', frames: 5, isOver: true }])
  clock.run(100)
  expect(takeRuns()).toEqual([])
  expect(isTalking()).toBe(false)
})

test('speech is smaller for a weak line, and not for the next server', async () => {
  const { loop, clock, said } = await open()
  const sizeOf = async (closing: number) => {
    said.length = 0
    await loop.open_gate({ audience: 'channel', decision: closing }, 0)
    clock.run(400)
    // The average size in bytes of a frame, over 400 ms.
    return said.reduce((bytes, { data }) => bytes + data.length, 0) / said.length
  }
  const usual = await sizeOf(1)
  loop.set_speech_size(1 / 4)
  expect(await sizeOf(1)).toBeLessThan(usual / 2)
  // A closing alone keeps the smaller size, because the line is still the same. Only `bind` brings
  // the usual one back.
  loop.close_gate(2)
  expect(await sizeOf(2)).toBeLessThan(usual / 2)
  loop.bind({ say: (frame) => said.push(frame) }, 3)
  expect(await sizeOf(3)).toBeGreaterThan(usual / 2)
})

test('a whisper reaches those who were meant, and never the channel', async () => {
  const { loop, clock, said, takeRuns } = await open()
  await loop.open_gate(toChannel, 0)
  clock.run(40)
  await loop.open_gate({ audience: whisperTo(7, 8), decision: 1 }, 0)
  clock.run(40)
  loop.left(7, 5)
  clock.run(40)
  loop.left(8, 6)
  clock.run(40)
  // When 7 leaves, the run goes on for 8 alone. When 8 leaves too, nobody is left, and not even an
  // end frame goes out: the last run stays open, and nothing falls back to the channel.
  expect(takeRuns()).toEqual([
    { audience: 'channel', frames: 2, isOver: true },
    { audience: whisperTo(7, 8), frames: 2, isOver: false },
    { audience: whisperTo(8), frames: 2, isOver: false },
  ])

  // Somebody else has the id since, and only the second whisper is meant for them.
  await loop.open_gate({ audience: whisperTo(7), decision: 1 }, 4)
  clock.run(40)
  expect(takeRuns()).toEqual([])
  await loop.open_gate({ audience: whisperTo(7), decision: 1 }, 5)
  loop.left(7, 5)
  clock.run(40)
  expect(takeRuns()).toEqual([{ audience: whisperTo(7), frames: 2, isOver: false }])

  // Another server has told less news as yet.
  loop.bind({ say: (frame) => said.push(frame) }, 2)
  // Throws away what the change of server still sent for the last whisper.
  takeRuns()
  await loop.open_gate({ audience: whisperTo(7), decision: 2 }, 1)
  clock.run(40)
  expect(takeRuns()).toEqual([{ audience: whisperTo(7), frames: 2, isOver: false }])
})

/** How loud each frame is that was said. */
async function loudnessOf(said: SpokenFrame[]): Promise<number[]> {
  using decoder = await createDecoder()
  return said.filter(({ data }) => data.length > 0).map(({ data }) => loudness(decoder.decodeFloat(data)))
}

test.each<Partial<MicrophoneSettings>>([
  {},
  { voiceActivation: { mode: 'volume-gate', threshold: 0 } },
  { echoCancellation: true },
])('nothing of before the gate opened is heard, with %j', async (settings) => {
  const { loop, mouth, clock, said } = await open(settings)
  // Recording keeps the microphone running while the gate is closed, so 200 ms of humming have
  // passed through before it opens.
  await loop.start_recording()
  clock.run(200)
  mouth.sound = silence
  await loop.open_gate(toChannel, 0)
  clock.run(100)
  const frames = await loudnessOf(said)
  expect(frames.length).toBeGreaterThanOrEqual(4)
  // The echo canceller rings for a moment.
  for (const frame of frames) expect(frame).toBeLessThan(0.02)
})

test('voice activation sends whole words, and pauses keep their length', async () => {
  const { loop, mouth, clock, said, takeRuns } = await open({
    voiceActivation: { mode: 'volume-gate', threshold: 60 },
  })
  const hum = mouth.sound
  await loop.open_gate(toChannel, 0)
  for (const _ of ['one', 'two']) {
    mouth.sound = tone(300, 0.05)
    clock.run(940)
    mouth.sound = hum
    clock.run(60)
  }
  mouth.sound = silence
  clock.run(1000)

  // 100 ms before it was loud enough, the word, and half a second of silence.
  const frames = (100 + 60 + 500) / 20 - 1
  // `frames` is 32, so index 32 is the end frame and 33 begins the second word. The words are 1000
  // ms apart, which is 50 steps of 20 ms, though fewer frames were sent.
  expect(said[frames + 1]!.count - said[0]!.count).toBe(50)
  // The first five frames are the 100 ms before the word. The slices leave out the frames at the
  // edges, where quiet and loud may mix.
  const [before, word] = [(await loudnessOf(said)).slice(1, 5), (await loudnessOf(said)).slice(6, 8)]
  expect(Math.min(...before)).toBeGreaterThan(0.02)
  expect(Math.min(...word)).toBeGreaterThan(0.1)
  expect(takeRuns()).toEqual([
    { audience: 'channel', frames, isOver: true },
    { audience: 'channel', frames, isOver: true },
  ])
})

test('a word that is loud only after half a second is heard from its beginning, and no later for it', async () => {
  const { loop, mouth, clock, said } = await open({
    voiceActivation: { mode: 'volume-gate', threshold: 50 },
  })
  mouth.sound = silence
  await loop.open_gate(toChannel, 0)
  clock.run(1000)
  for (const { volume, ms } of [
    { volume: 0.06, ms: 140 },
    { volume: 0, ms: 40 },
    { volume: 0.03, ms: 370 },
    { volume: 0.3, ms: 100 },
  ]) {
    mouth.sound = tone(300, volume)
    clock.run(ms)
  }
  const frames = await loudnessOf(said)
  expect(Math.max(...frames.slice(0, 4))).toBeGreaterThan(0.035)
  // The loud part came 140 + 40 + 370 = 550 ms after the beginning, which is more than 27 frames.
  // Being there by frame 20 means that what was held back is sent in less time than it took to
  // say.
  expect(frames.findIndex((frame) => frame > 0.1)).toBeLessThanOrEqual(20)
})

/** Somebody who speaks quietly: what the loudest sample is. */
async function speech(recording: string, peak: number): Promise<(block: Block) => void> {
  const path = new URL(`../../../../resources/soundpacks/speech_male/${recording}.wav`, import.meta.url)
  const pieces = await Array.fromAsync(decodeSoundFile(fileURLToPath(path)))
  const samples = pieces.flatMap((piece) => Array.from(piece))
  const gain = peak / samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  let at = 0
  return (block) => {
    // After the end of the recording there is silence.
    for (let index = 0; index < block.length; index += 1) block[index] = gain * (samples[at++] ?? 0)
  }
}

test.each([
  { mode: 'volume-gate', word: 'sound_muted', peak: 0.2 },
  { mode: 'volume-gate', word: 'error', peak: 0.2 },
  { mode: 'hybrid', word: 'sound_muted', peak: 0.2 },
  { mode: 'automatic', word: 'sound_resumed', peak: 0.4 },
  { mode: 'automatic', word: 'error', peak: 0.8 },
] as const)('with $mode nothing of "$word" is missing, and little comes before it', async (row) => {
  const told = vi.spyOn(console, 'info')
  onTestFinished(() => told.mockRestore())
  const { loop, mouth, clock, said } = await open({
    voiceActivation: { mode: row.mode, threshold: 50 },
    noiseSuppressionStrength: 100,
  })
  // RNNoise loads in real time, which the clock of the devices does not move, so the test waits
  // for its message before any sound passes.
  await soon(() => expect(told).toHaveBeenCalledWith(expect.stringContaining('RNNoise is ready')))
  // The same in every run: now and then, noise sounds like a word at first.
  let noise = 1
  const room = (block: Block) => {
    for (let at = 0; at < block.length; at += 1) {
      noise = (noise * 16_807) % 2_147_483_647
      block[at]! += 0.002 * (noise / 2_147_483_647 - 0.5)
    }
  }
  mouth.sound = room
  await loop.open_gate(toChannel, 0)
  clock.run(2000)
  expect(said).toEqual([])

  const say = await speech(row.word, row.peak)
  const beganAt = clock.now()
  mouth.sound = (block) => {
    // The word is written first and the noise added to it. The other way round, the word would
    // overwrite the noise.
    say(block)
    room(block)
  }
  clock.run(600)
  // Counts back from now, 20 ms for each frame. With 33 frames after 600 ms, sending began 60 ms
  // before the word. At most 20 ms of it may be missing, and at most 120 ms may come before.
  const heardFrom = clock.now() - 20 * said.length
  expect(heardFrom - beganAt).toBeLessThanOrEqual(20)
  expect(heardFrom - beganAt).toBeGreaterThanOrEqual(-120)
})

test('a sound goes out while the gate is closed, and the microphone does not', async () => {
  const { loop, clock, said, takeRuns, isTalking } = await open()
  const sound = {
    file: temporaryFile(wavBytes({ data: new Uint8Array(96_000) })),
    volume: 1,
    hearLocal: false,
  }
  await loop.transmit_sound({ ...sound, muteMic: false, audience: whisperTo(7) })
  clock.run(100)
  for (const frame of await loudnessOf(said)) expect(frame).toBeLessThan(0.001)
  expect(takeRuns()).toEqual([{ audience: whisperTo(7), frames: 5, isOver: false }])

  await loop.open_gate(toChannel, 0)
  clock.run(100)
  expect(Math.max(...(await loudnessOf(said)))).toBeGreaterThan(0.1)
  loop.close_gate(2)
  await soon(() => {
    clock.run(1000)
    expect(isTalking()).toBe(false)
  })
  // The sound goes on through all of this: its whisper ends when the gate opens, it follows speech
  // to the channel, and after the closing it returns to 7 until the file is over.
  expect(takeRuns()).toMatchObject([
    { audience: whisperTo(7), frames: 0, isOver: true },
    { audience: 'channel', frames: 5, isOver: true },
    { audience: whisperTo(7), isOver: true },
  ])
})

test('a block that is no sound silences nobody for longer than itself', async () => {
  const { loop, mouth, clock, said } = await open({ autoGain: true })
  await loop.open_gate(toChannel, 0)
  const hum = mouth.sound
  // Auto gain keeps its level and gain from block to block. A NaN that got into them would stay
  // and spoil all that follows, long after this one block.
  mouth.sound = (block) => void block.fill(NaN)
  clock.run(10)
  mouth.sound = hum
  clock.run(200)
  expect((await loudnessOf(said)).at(-1)).toBeGreaterThan(0.05)
})

test('a microphone that gives nothing says nothing', async () => {
  const { loop, mouth, clock, takeRuns, isTalking } = await open()
  await loop.open_gate(toChannel, 0)
  clock.run(100)
  mouth.isStalled = true
  clock.run(300)
  await soon(() => expect(isTalking()).toBe(false))
  mouth.isStalled = false
  clock.run(100)
  expect(isTalking()).toBe(true)
  // The stall ends the first run, and speech after it begins a second, without the gate being
  // opened again.
  expect(takeRuns()).toHaveLength(2)
})

test('people see the level of the microphone that runs, else of the one they test', async () => {
  const { loop, plugInput, clock, levels } = await open({ volume: 0.5 })
  const other = plugInput('other')
  other.sound = tone(300, 0.03)
  await loop.start_level_meter('other')
  clock.run(100)
  loop.stop_level_meter()

  await loop.open_gate(toChannel, 0)
  clock.run(100)
  await loop.start_level_meter('other')
  // The meter was started while the microphone ran, so it listens to that one and not to the
  // other, and keeps it running after the gate has closed.
  loop.close_gate(2)
  clock.run(1000)
  loop.stop_level_meter()
  clock.run(1000)
  // One level comes for each 100 ms: one from the other microphone, then ten from the second in
  // which the meter alone needs the running one, and none after the stop.
  expect(levels.map(Math.round)).toEqual([24, ...Array(10).fill(63)])
})
