import { expect, test } from 'vitest'
import { askedBps, encoderBps } from './budget.ts'
import {
  effectiveLimitKbps,
  effectiveScreenPreset,
  isScreenPresetAvailable,
  resolveScreenPreset,
  SCREEN_PRESETS,
  screenPresetRequiredKbps,
} from './presets.ts'

test.each([
  { maxKbps: null, offered: ['text', 'standard', 'smooth'], smooth: '720p 2500', text: 'text' },
  { maxKbps: -1, offered: ['text', 'standard', 'smooth'], smooth: '1080p 6000', text: 'text' },
  { maxKbps: 6000, offered: ['text', 'standard', 'smooth'], smooth: '1080p 6000', text: 'text' },
  { maxKbps: 5999, offered: ['text', 'standard', 'smooth'], smooth: '720p 4000', text: 'text' },
  { maxKbps: 2000, offered: ['standard', 'smooth'], smooth: '720p 2000', text: 'standard' },
  { maxKbps: 1000, offered: ['smooth'], smooth: '720p 1000', text: 'smooth' },
  // What the server makes of it decides.
  { maxKbps: 0, offered: [], smooth: '720p 0', text: 'text' },
])('with a limit of $maxKbps kbit/s, people choose among $offered', ({ maxKbps, offered, smooth, text }) => {
  const limit = effectiveLimitKbps(maxKbps)
  const { height, targetKbps } = resolveScreenPreset('smooth', limit)
  expect({
    offered: SCREEN_PRESETS.filter((preset) => isScreenPresetAvailable(preset, limit)),
    smooth: `${height}p ${targetKbps}`,
    text: effectiveScreenPreset('text', limit),
  }).toEqual({ offered, smooth, text })
})

test('people read what a preset needs that the server does not let through', () => {
  expect(SCREEN_PRESETS.map((preset) => screenPresetRequiredKbps(preset, 1000))).toEqual([2500, 1500, 1000])
})

test.each([
  { limitKbps: 2500, screenKbps: 2500, asked: 2_500_000, camera: 600_000, screen: 1_900_000 },
  {
    limitKbps: Number.POSITIVE_INFINITY,
    screenKbps: 6000,
    asked: 7_200_000,
    camera: 600_000,
    screen: 6_600_000,
  },
  { limitKbps: 1000, screenKbps: 1000, asked: 1_000_000, camera: 333_333, screen: 666_667 },
])('camera and screen share $limitKbps kbit/s', ({ limitKbps, screenKbps, asked, camera, screen }) => {
  const rates = (serverBps: number) => [
    { mode: 'screen' as const, targetBps: screenKbps * 1000, serverBps },
    { mode: 'camera' as const, targetBps: 1_200_000, serverBps },
  ]
  expect(rates(0).map((each) => askedBps(each, rates(0), limitKbps))).toEqual([asked, asked])
  expect(rates(asked).map((each) => encoderBps(each, rates(asked)))).toEqual([screen, camera])
  // Alone, each gets what it is worth, or what the server has accepted.
  const [alone] = rates(900_000)
  expect([askedBps(alone!, [alone!], limitKbps), encoderBps(alone!, [alone!])]).toEqual([
    screenKbps * 1000,
    900_000,
  ])
})
