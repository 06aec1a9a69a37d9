/*
 * Checks preset and bandwidth together for each pair. Quality 6 is a preset with codec 4 but
 * "custom" with codec 5, so both values have to fit.
 */
import { expect, test } from 'vitest'
import { detectPreset, formatBandwidth } from './audio-presets.ts'

test.each([
  { codec: 4, quality: 3, preset: 'mobile', bandwidth: '3.31 KiB/s' },
  { codec: 4, quality: 6, preset: 'desktop', bandwidth: '5.71 KiB/s' },
  { codec: 4, quality: 7, preset: 'custom', bandwidth: '6.51 KiB/s' },
  { codec: 5, quality: 6, preset: 'custom', bandwidth: '9.30 KiB/s' },
  { codec: 5, quality: 7, preset: 'music', bandwidth: '10.45 KiB/s' },
])('codec $codec with quality $quality', ({ codec, quality, preset, bandwidth }) => {
  expect([detectPreset(codec, quality), formatBandwidth(codec, quality)]).toEqual([preset, bandwidth])
})
