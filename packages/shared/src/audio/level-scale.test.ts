import { expect, test } from 'vitest'
import { audioLevelPercent, normalizeActivationThreshold } from './level-scale.ts'

test.each([
  { rms: 1, level: 100 },
  { rms: 2, level: 100 },
  { rms: 0.1, level: 61.6 },
  { rms: 0.05, level: 50.04 },
  { rms: 0.0024, level: 0 },
  { rms: 0, level: 0 },
])('a loudness of $rms is a level of $level', ({ rms, level }) => {
  expect(audioLevelPercent(rms)).toBeCloseTo(level, 2)
})

test.each([
  // Between 0 and 1 it is a loudness.
  [0.999, 100],
  [0.5, 88],
  [0.1, 62],
  [0.01, 23],
  [0.001, 0],
  [1, 1],
  [42.5, 42.5],
  [150, 100],
  [-3, 0],
  ['loud', 50],
  [Number.NaN, 50],
])('a threshold of %j is a level of %d', (value, level) => {
  expect(normalizeActivationThreshold(value)).toBe(level)
})
