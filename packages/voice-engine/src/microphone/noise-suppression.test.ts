/*
 * Runs tones and silence through suppressors of different strength and compares what comes out.
 * The library has to be loaded first, since until then blocks pass through untouched. Each call of
 * hear without a sound of its own begins a new tone, so runs can be compared block by block.
 */
import { expect, test } from 'vitest'
import type { Block } from '../device.ts'
import { loudness, tone } from '../testing/sounds.ts'
import { RnnoiseSuppressor } from './noise-suppression.ts'

async function createSuppressor(strength: number, detectsSpeech = false): Promise<RnnoiseSuppressor> {
  const suppressor = new RnnoiseSuppressor()
  suppressor.setStrength(strength)
  suppressor.setDetectSpeech(detectsSpeech)
  expect(await suppressor.ensureReady()).toBe(true)
  return suppressor
}

/** What becomes of a tone, block by block. */
function hear(suppressor: RnnoiseSuppressor, blocks: number, sound = tone(300)): Block[] {
  return Array.from({ length: blocks }, () => {
    const block = new Float32Array(960)
    sound(block)
    suppressor.processInterleaved(block)
    return block
  })
}

test('with half the strength, a part of the noise stays where it was', async () => {
  const denoised = hear(await createSuppressor(100), 50)
  const blended = hear(await createSuppressor(50), 50)
  const heard = hear(await createSuppressor(0), 50)
  for (const at of [10, 49]) {
    for (const sample of [0, 500, 959]) {
      // Half strength gives the library's output a share of √0.5, about 0.71, and the microphone
      // 0.29. That output is one block late, so block 10 blends with what was heard in block 9.
      const expected = (1 - Math.SQRT1_2) * heard[at - 1]![sample]! + Math.SQRT1_2 * denoised[at]![sample]!
      expect(blended[at]![sample]).toBeCloseTo(expected, 4)
    }
  }
})

test('speech is recognised without changing it', async () => {
  const suppressor = await createSuppressor(0, true)
  const untouched = hear(await createSuppressor(0), 50)
  expect(hear(suppressor, 50)).toEqual(untouched)
  const whileHumming = suppressor.getSpeechProbability()
  hear(suppressor, 200, () => {})
  expect(suppressor.getSpeechProbability()).toBeLessThan(whileHumming)
})

test('what it has heard before does not come out any more once it is to forget', async () => {
  const suppressor = await createSuppressor(100)
  hear(suppressor, 50)
  // The next block first sends four silent frames through the library and clears the block kept
  // for blending.
  suppressor.forget()
  for (const block of hear(suppressor, 3, () => {})) expect(loudness(block)).toBeLessThan(0.001)
})
