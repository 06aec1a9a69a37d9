// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { percentToDb } from './SpeakerSettings.tsx'

// For 21 percent, 20 · log10(0.21) is about -13.56, which rounds to -13.6.
test('a volume in percent is read in decibels', () => {
  expect([0, 21, 99, 100, 200].map(percentToDb)).toEqual([
    ...['-∞ dB', '-13.6 dB', '-0.1 dB'],
    ...['0.0 dB', '6.0 dB'],
  ])
})
