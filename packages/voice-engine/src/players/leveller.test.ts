/*
 * Plays 500 frames of a steady tone to one leveller, so that its gain has settled when the last
 * one is measured.
 */
import { expect, test } from 'vitest'
import { CHANNELS } from '../device.ts'
import { loudness, tone } from '../testing/sounds.ts'
import { createLeveller } from './leveller.ts'

// The whisper gets no more than the greatest gain, 4: 0.014 becomes 0.056. The noise stays below
// the pause level, so its gain stays 1.
test.each([
  { who: 'somebody quiet', volume: 0.05, heard: 0.1 },
  { who: 'somebody loud', volume: 0.9, heard: 0.1 },
  { who: 'a whisper far from the microphone', volume: 0.02, heard: 0.056 },
  { who: 'the noise of a room', volume: 0.01, heard: 0.007 },
])('after ten seconds $who is as loud as $heard', ({ volume, heard }) => {
  const level = createLeveller()
  const speak = tone(300, volume)
  const frame = new Float32Array(960 * CHANNELS)
  const heardLevels = Array.from({ length: 500 }, () => {
    speak(frame)
    level(frame)
    return loudness(frame)
  })
  expect(heardLevels.at(-1)).toBeCloseTo(heard, 2)
})
