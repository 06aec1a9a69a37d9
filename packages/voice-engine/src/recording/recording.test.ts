import { expect, onTestFinished, test, vi } from 'vitest'
import type { Block } from '../device.ts'
import { createStreams } from '../devices/streams.ts'
import type { AudioNews } from '../messages.ts'
import type { SoundCore, Tap } from '../sound.ts'
import { createSpeakers } from '../speakers.ts'
import { memoryDevices } from '../testing/memory-devices.ts'
import { createRecording } from './recording.ts'
import { createWavRecording, RECORDING_MAX_BYTES } from './wav-recording.ts'

const FULL = 32_767

/** An evening at a desk, where blocks come whenever a test wants them to. */
function open() {
  let nowMs = 0
  const recorded: number[] = []
  const taps = new Set<Tap>()
  const core = {
    now: () => nowMs,
    news: { recorded: (samples: Int16Array) => recorded.push(...samples.filter((_, at) => at % 2 === 0)) },
    taps,
    runMicrophone: vi.fn(async () => {}),
  } as unknown as SoundCore
  const block: Block = new Float32Array(960)

  return {
    core,
    recording: createRecording(core),
    /** Time passes, with what the microphone and the speakers have in it. Null stands for a device that is not there. */
    live(seconds: number, microphone: number | null, speakers: number | null): void {
      for (const end = nowMs + 1000 * seconds; nowMs < end; nowMs += 10) {
        for (const tap of taps) {
          if (microphone !== null) tap.hearMicrophone!(block.fill(microphone))
          if (speakers !== null) tap.hearSpeakers!(block.fill(speakers))
        }
      }
    },
    sleep(seconds: number): void {
      nowMs += 1000 * seconds
    },
    /** The level of every tenth of a second. */
    levels: () =>
      recorded.filter((_, at) => at % 4800 === 2400).map((sample) => Math.round((10 * sample) / FULL)),
  }
}

test('own words and those of others are recorded together, however loud', async () => {
  const { core, recording, live, levels } = open()
  live(1, 1, 1)
  await recording.start_recording()
  live(0.2, 0.5, 0)
  live(0.2, 0.5, 0.2)
  live(0.2, 0.7, 0.7)
  await recording.stop_recording()
  live(1, 1, 1)
  expect(levels()).toEqual([5, 5, 7, 7, 10, 10])
  const [microphone] = vi.mocked(core.runMicrophone).mock.calls[0]!
  expect(microphone.aborted).toBe(true)
})

test('a recording goes on while devices change, and everything in it keeps its time', async () => {
  const { recording, live, sleep, levels } = open()
  await recording.start_recording()
  live(0.5, 0.1, 0.5)
  live(1, null, 0.5)
  live(0.5, 0.1, 0.5)
  live(1, 0.1, null)
  live(0.5, 0.1, 0.5)
  sleep(3600)
  live(0.5, 0.3, 0.5)
  await recording.stop_recording()
  const tenths = (seconds: number, level: number) => Array(10 * seconds).fill(level)
  expect(levels()).toEqual([
    ...tenths(0.5, 6),
    ...tenths(1, 5),
    ...tenths(0.5, 6),
    ...tenths(1, 1),
    ...tenths(0.5, 6),
    ...tenths(0.5, 8),
  ])
})

test('a change of backend leaves a recording whole', async () => {
  const { mouth, plugInput, plugOutput, ears, openSoundSystem, clock } = memoryDevices()
  const headset = { mouth: plugInput('headset mouth'), ears: plugOutput('headset ears') }
  const recorded: Int16Array[] = []
  const news = new Proxy({}, { get: () => () => {} }) as AudioNews
  const core = {
    now: clock.now,
    news: { recorded: (samples: Int16Array) => recorded.push(samples) },
    speakers: new Set([{ mix: (block: Block) => !!block.fill(0.2) }]),
    taps: new Set<Tap>(),
    runMicrophone: (until: AbortSignal) => streams.runMicrophone(until),
  } as unknown as SoundCore
  const speakers = createSpeakers(core)
  const streams = createStreams({
    news,
    hear(block) {
      for (const tap of core.taps) tap.hearMicrophone?.(block)
    },
    fill: speakers.fill,
    // Each has a sound system of its own.
    loadBackend: async () => (changed) => openSoundSystem(changed),
  })
  onTestFinished(async () => {
    speakers.close()
    await streams.close()
  })
  mouth.sound = headset.mouth.sound = (block) => block.fill(0.3)

  await streams.set_capture_device(mouth.id)
  await streams.set_playback_device(ears.id)
  const recording = createRecording(core)
  await recording.start_recording()
  clock.run(1500)
  streams.set_capture_backend('alsa')
  streams.set_playback_backend('alsa')
  await streams.set_capture_device(headset.mouth.id)
  await streams.set_playback_device(headset.ears.id)
  clock.run(1500)
  await recording.stop_recording()

  const samples = recorded.flatMap((second) => [...second])
  expect(samples.length / 96_000).toBeCloseTo(3, 1)
  expect(samples.filter((sample) => Math.abs(sample / FULL - 0.5) > 0.01).length).toBeLessThan(0.02 * 96_000)
})

test('nothing is recorded without a microphone, and the next try is a new one', async () => {
  const { core, recording, live, levels } = open()
  vi.mocked(core.runMicrophone).mockRejectedValueOnce(new Error('Device unavailable'))
  await expect(recording.start_recording()).rejects.toThrow('Device unavailable')
  live(0.5, 1, 1)
  await recording.start_recording()
  live(0.1, 0.3, 0)
  await recording.stop_recording()
  expect(levels()).toEqual([3])
})

test('a file holds half an hour at most, and says how much it is', () => {
  const file = createWavRecording()
  expect(file.complete()).toBeNull()
  const minute = new Int16Array(60 * 96_000).fill(-2)
  let minutes = 1
  for (; file.append(minute); minutes += 1);
  file.append(minute)
  expect(minutes).toBe(30)

  const bytes = Buffer.from(file.complete()!.buffer)
  expect(bytes).toHaveLength(44 + RECORDING_MAX_BYTES)
  expect([bytes.readUInt32LE(4), bytes.readUInt32LE(40)]).toEqual([345_600_036, 345_600_000])
  expect(bytes.toString('latin1', 0, 4) + bytes.toString('latin1', 8, 16)).toBe('RIFFWAVEfmt ')
  // PCM, 2 channels, 48,000 Hz, 192,000 bytes a second, 4 bytes for both ears, 16 bits.
  expect(bytes.toString('hex', 20, 36)).toBe('0100' + '0200' + '80bb0000' + '00ee0200' + '0400' + '1000')
})

test('where no memory is left, a file is full and keeps what it has', () => {
  const file = createWavRecording()
  const second = new Int16Array(96_000)
  file.append(second)
  vi.spyOn(ArrayBuffer.prototype, 'resize').mockImplementationOnce(() => {
    throw new RangeError('Out of memory')
  })
  expect(file.append(second)).toBe(false)
  expect(file.complete()).toHaveLength(44 + second.byteLength)
})
