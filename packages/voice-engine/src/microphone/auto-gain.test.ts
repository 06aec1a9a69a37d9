/*
 * Feeds blocks of known loudness to AutoGainControl and reads the gain back from the samples,
 * which it changes in place. The expected numbers follow from its constants.
 */
import { expect, test } from 'vitest'
import { AutoGainControl } from './auto-gain.ts'

/** 20 ms whose loudness and highest sample are known. */
function sound(rms: number, peak = rms): Float32Array {
  const block = new Float32Array(2 * 960)
  const rest = Math.sqrt((block.length * rms ** 2 - 2 * peak ** 2) / (block.length - 2))
  // The last frame gets all of the new gain.
  return block.fill(rest).fill(peak, -2)
}

function gainOf(control: AutoGainControl, block: Float32Array): number {
  const before = block.at(-1)!
  control.processInterleaved(block)
  return block.at(-1)! / before
}

test('quiet people become louder slowly, loud ones quieter at once, and silence changes nothing', () => {
  const control = new AutoGainControl()
  // The target is 0.1 / 0.01, held to 8, and one block goes 1 - exp(-0.02 / 0.8) = 0.0247 of the
  // way there: 1 + 7 * 0.0247 = 1.1728.
  expect(gainOf(control, sound(0.01, 0.03))).toBeCloseTo(1.17283, 4)
  expect(gainOf(control, sound(0.01, 0.03))).toBeCloseTo(1.34139, 4)
  expect(gainOf(control, sound(0.002))).toBeCloseTo(1.34139, 4)
  for (let block = 0; block < 100; block += 1) gainOf(control, sound(0.4))
  expect(gainOf(control, sound(0.4))).toBeCloseTo(0.25, 2)
})

test('nothing becomes louder than speakers can play', () => {
  const control = new AutoGainControl()
  while (gainOf(control, sound(0.01)) < 2.5);
  const shout = sound(0.02, 0.5)
  control.processInterleaved(shout)
  // The gain is above 2.5 by now, but a peak of 0.5 allows only 0.95 / 0.5 = 1.9, and that from
  // the first sample on.
  expect(shout[0]! / sound(0.02, 0.5)[0]!).toBeCloseTo(1.9, 4)
  expect(shout.at(-1)).toBeCloseTo(0.95, 4)
})
