/*
 * Plays one made-up voice through a simulated room into the echo canceller and measures how much
 * of it is left, then lets a second voice speak over it. Each round of 10 ms goes from the
 * speakers to the taps, through the delays of the room into the microphone block, and then through
 * the canceller.
 */
import { expect, test } from 'vitest'
import { type Block, CHANNELS, SAMPLE_RATE } from '../device.ts'
import type { Tap } from '../sound.ts'
import { loudness } from '../testing/sounds.ts'
import { createEchoCanceller } from './echo-canceller.ts'

/** After how many samples the walls of a room give a sound back, and how loud. */
const ROOM = [
  [2900, 0.3],
  [3323, -0.12],
  [4110, 0.08],
  [5237, 0.05],
  [6871, -0.02],
] as const

/** Syllables of some tones and of breath. */
function voice(hertz: number): (at: number) => number {
  let noise = 1
  return (at) => {
    const turn = (2 * Math.PI * at) / SAMPLE_RATE
    // A fixed sequence instead of Math.random, so that each run hears the same breath.
    noise = (noise * 16_807) % 2_147_483_647
    let sample = 0.05 * (noise / 2_147_483_647 - 0.5)
    for (let tone = 1; tone < 12; tone += 1) sample += (0.1 / tone) * Math.sin(hertz * tone * turn)
    return sample * Math.max(0, Math.sin(3 * turn))
  }
}

test('after four seconds the echo is a tenth as loud, and the own voice as loud as ever', () => {
  const taps = new Set<Tap>()
  const canceller = createEchoCanceller({ taps })
  canceller.setEnabled(true)
  const [far, near] = [voice(110), voice(190)]
  const played: number[] = []
  const block: Block = new Float32Array(960)

  /** How loud a second is, before and after. */
  function hearSecond(speaks: boolean): { before: number; after: number } {
    const sum = { before: 0, after: 0 }
    for (let blocks = 0; blocks < 100; blocks += 1) {
      const from = played.length
      for (let at = 0; at < block.length; at += CHANNELS) {
        played.push(far(played.length))
        block.fill(played.at(-1)!, at, at + CHANNELS)
      }
      // The canceller must hear the speakers before it processes the microphone: its tap stores
      // the block that `process` then takes as the played sound.
      for (const tap of taps) tap.hearSpeakers?.(block)
      for (let at = 0; at < block.length; at += CHANNELS) {
        const now = from + at / CHANNELS
        let heard = speaks ? near(now) : 0
        for (const [delay, part] of ROOM) heard += part * (played[now - delay] ?? 0)
        block.fill(heard, at, at + CHANNELS)
      }
      sum.before += loudness(block) ** 2
      canceller.process(block)
      sum.after += loudness(block) ** 2
    }
    return { before: Math.sqrt(sum.before), after: Math.sqrt(sum.after) }
  }

  for (let second = 0; second < 4; second += 1) hearSecond(false)
  const echo = hearSecond(false)
  // The echo goes on beneath the own voice and counts in `before`, so some loss is right even when
  // the voice itself stays whole.
  const ownVoice = hearSecond(true)
  expect(echo.after).toBeLessThan(echo.before / 10)
  expect(ownVoice.after / ownVoice.before).toBeGreaterThan(0.8)
})
