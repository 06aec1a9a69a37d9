import { expect, test } from 'vitest'
import { type PercentSetting, readPercent } from './percent.ts'

test.each<[PercentSetting, unknown, number]>([
  ['masterVolume', 55.5, 55.5],
  ['masterVolume', 0, 0],
  ['masterVolume', 150, 100],
  ['masterVolume', '60', 60],
  ['microphoneVolume', 450, 300],
  ['microphoneVolume', -1, 0],
  ['playbackBoost', 0, 100],
  ['playbackBoost', 133.4, 133],
  ['playbackBoost', 250, 200],
  ['noiseSuppressionStrength', 42.5, 43],
])('a stored %s of %j is read as %d', (setting, value, percent) => {
  expect(readPercent(setting, value, 70)).toBe(percent)
})

test.each(['loud', ' ', null, undefined, Number.NaN, Number.POSITIVE_INFINITY, true, []])(
  'what cannot be read, such as %j, silences nobody',
  (value) => expect(readPercent('masterVolume', value, 70)).toBe(70),
)
