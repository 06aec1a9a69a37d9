import { expect, onTestFinished, test, vi } from 'vitest'
import type { Block } from './device.ts'
import type { SoundCore, Source } from './sound.ts'
import { createSpeakers } from './speakers.ts'
import { loudness, tone } from './testing/sounds.ts'

function open() {
  const logged = vi.fn()
  const core = {
    now: () => 0,
    news: { logged },
    speakers: new Set(),
    taps: new Set(),
  } as unknown as SoundCore
  const speakers = createSpeakers(core)
  onTestFinished(speakers.close)
  const play = (blocks: number): Block => {
    const block: Block = new Float32Array(960)
    for (let count = 0; count < blocks; count += 1) speakers.fill(block.fill(0))
    return block
  }
  return { core, speakers, play, logged }
}

function sound(hertz: number, volume: number): Source {
  const add = tone(hertz, volume)
  const own = new Float32Array(960)
  return {
    mix(block) {
      add(own)
      own.forEach((sample, at) => {
        block[at]! += sample
      })
      return true
    },
  }
}

test('people who shout together do not crack, and are as loud as before when one is left', () => {
  const { core, play } = open()
  const shouts = [sound(300, 0.7), sound(450, 0.7), sound(700, 0.7)]
  for (const shout of shouts) core.speakers.add(shout)
  const cracks = play(10).filter((sample) => Math.abs(sample) === 1)
  expect(cracks.length).toBeLessThan(10)
  core.speakers.delete(shouts[0]!)
  core.speakers.delete(shouts[1]!)
  expect(loudness(play(200))).toBeCloseTo(0.7 / Math.SQRT2, 1)
})

test('a voice that fails silences no other, and the master volume is for all', () => {
  const { core, speakers, play, logged } = open()
  core.speakers.add({
    mix() {
      throw new Error('out of breath')
    },
  })
  core.speakers.add({ mix: (block) => !!block.fill(Number.NaN, 400, 402) })
  core.speakers.add(sound(300, 0.5))
  expect(loudness(play(2))).toBeCloseTo(0.5 / Math.SQRT2, 1)
  expect(logged).toHaveBeenCalledTimes(2)
  speakers.set_master_volume(0)
  expect(loudness(play(2))).toBe(0)
})
