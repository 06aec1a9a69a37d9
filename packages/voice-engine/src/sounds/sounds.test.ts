import { setTimeout as delay, setImmediate as nextTurn } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import type { Block } from '../device.ts'
import type { SoundCore } from '../sound.ts'
import { loudness } from '../testing/sounds.ts'
import { mixInto } from './file-source.ts'
import { createSounds } from './sounds.ts'
import { temporaryFile, wavBytes } from './testing.ts'

const SECOND = 100
/** One steady sample is enough to hear it by. */
const steady = (seconds: number, sample = 16_384) =>
  temporaryFile(wavBytes({ data: new Uint8Array(new Int16Array(seconds * 48_000).fill(sample).buffer) }))

function open() {
  const microphones: AbortSignal[] = []
  const core = {
    news: { transmit_sound_ended: vi.fn(), logged: vi.fn() },
    speakers: new Set(),
    transmitted: null,
    runMicrophone: vi.fn(async (until: AbortSignal) => void microphones.push(until)),
  } as unknown as SoundCore
  const block: Block = new Float32Array(960)

  return {
    core,
    sounds: createSounds(core),
    needsMicrophone: () => microphones.some((until) => !until.aborted),
    /** The next 10 ms in the speakers. */
    hear(): number {
      block.fill(0)
      for (const source of core.speakers) if (!source.mix(block)) core.speakers.delete(source)
      return loudness(block)
    },
    /** The next 10 ms for others, as the microphone takes them. */
    say(): number {
      block.fill(0)
      if (core.transmitted && !core.transmitted.source.mix(block)) core.transmitted = null
      return loudness(block)
    },
  }
}

const sound = { volume: 1, hearLocal: true, muteMic: false, audience: 'channel' } as const

test('a song begins at once, however long it is, and ends after its last second', async () => {
  const { core, sounds, hear } = open()
  await sounds.playback_sound(steady(5 * 60), 0.5)
  expect(hear()).toBeCloseTo(0.25)
  core.speakers.clear()

  await sounds.playback_sound(steady(2.5), 0.5)
  let heard = 0
  for (; core.speakers.size > 0; heard += 1) {
    expect(hear()).toBeCloseTo(0.25)
    // Time for the file to be read on, if less than there really is.
    if (heard % SECOND === 0) await delay(300)
  }
  expect(heard).toBe(2.5 * SECOND)
})

test('ten who come at once are one voice and no choir, unless people want that', async () => {
  const { core, sounds } = open()
  const [joined, left] = [steady(1), steady(1)]
  for (let people = 0; people < 10; people += 1) await sounds.playback_sound(joined, 1, false)
  await sounds.playback_sound(left, 1, false)
  expect(core.speakers.size).toBe(2)
  await sounds.playback_sound(joined, 1, true)
  expect(core.speakers.size).toBe(3)
})

test('others hear a sound to its end, and so do those who play it', async () => {
  const { core, sounds, hear, say, needsMicrophone } = open()
  await sounds.transmit_sound({ ...sound, file: steady(0.5), volume: 0.5 })
  expect([hear(), say(), needsMicrophone()]).toEqual([0.25, 0.25, true])
  let said = 1
  while (core.transmitted) {
    // Here, time passes faster than a busy computer reads the file.
    if (say() > 0) said += 1
    await nextTurn()
  }
  expect(said).toBe(SECOND / 2)
  expect(core.news.transmit_sound_ended).toHaveBeenCalledOnce()
  expect(hear()).toBe(0.25)
  await soon(() => expect(needsMicrophone()).toBe(false))
})

test('a new sound takes the place of the last one, and a stop that of both', async () => {
  const { core, sounds, hear, say, needsMicrophone } = open()
  await sounds.transmit_sound({ ...sound, file: steady(1) })
  await expect(sounds.transmit_sound({ ...sound, file: 'nowhere.wav' })).rejects.toThrow('sounds.fileMissing')
  expect(say()).toBeCloseTo(0.5)

  await sounds.transmit_sound({ ...sound, file: steady(1, 8192), hearLocal: false })
  hear()
  expect([hear(), say()]).toEqual([0, 0.25])
  expect(core.news.transmit_sound_ended).not.toHaveBeenCalled()

  const late = sounds.transmit_sound({ ...sound, file: steady(1) })
  sounds.stop_transmit_sound()
  await late
  expect([hear(), say()]).toEqual([0, 0])
  expect(core.news.transmit_sound_ended).toHaveBeenCalledOnce()
  await soon(() => expect(needsMicrophone()).toBe(false))
})

test('without a microphone nobody gets a sound, and whoever plays it learns why', async () => {
  const { core, sounds, hear } = open()
  vi.mocked(core.runMicrophone).mockRejectedValue(new Error('Device unavailable'))
  await expect(sounds.transmit_sound({ ...sound, file: steady(1) })).rejects.toThrow(
    'sounds.microphoneNotReady',
  )
  expect([hear(), core.transmitted]).toEqual([0, null])
})

test.each([
  { speech: 0.5, music: 0.5, both: 0.75 },
  { speech: -0.5, music: -0.5, both: -0.75 },
  { speech: -0.5, music: 0.5, both: 0 },
  { speech: 0.3, music: 0, both: 0.3 },
  { speech: 1, music: 1, both: 1 },
])('speech of $speech and music of $music together make $both', ({ speech, music, both }) => {
  const block = new Float32Array([speech])
  mixInto(block, new Float32Array([music]))
  expect(block[0]).toBeCloseTo(both)
})
