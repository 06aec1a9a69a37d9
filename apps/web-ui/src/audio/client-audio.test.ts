// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { beforeEach, expect, test } from 'vitest'
import { hydrateClientAudioFromTree, saveClientAudioForUid } from './client-audio.ts'
import {
  clampVolumePercent,
  DEFAULT_CLIENT_AUDIO,
  gainToSliderPercent,
  gainToVolumePercent,
  sliderPercentToGain,
  volumePercentToDbLabel,
} from './client-volume.ts'

// Settings are kept in `localStorage`, so leftovers of one test would show up in the next.
beforeEach(() => localStorage.clear())

// At 50 the slider is half way down: -15 dB, a gain of 2 ** -1.5 or about 0.354, so 35 percent.
// The label is made from the rounded percentage, hence -15.1 and not -15.0. 999 is clamped to 200.
test.each([
  { slider: 0, percent: 13, label: '-29.4 dB' },
  { slider: 50, percent: 35, label: '-15.1 dB' },
  { slider: 100, percent: 100, label: '0.0 dB' },
  { slider: 150, percent: 200, label: '+10.0 dB' },
  { slider: 200, percent: 400, label: '+20.0 dB' },
  { slider: 999, percent: 400, label: '+20.0 dB' },
])('the slider at $slider gives $label', ({ slider, percent, label }) => {
  const gain = sliderPercentToGain(slider)
  expect([gainToVolumePercent(gain), volumePercentToDbLabel(gainToVolumePercent(gain))]).toEqual([
    percent,
    label,
  ])
  expect(gainToSliderPercent(gain)).toBeCloseTo(Math.min(slider, 200))
})

test('volumes that make no sense', () => {
  // The string '50' is no number and gives the default of 100, as NaN does. Numbers out of range
  // go to the nearest limit.
  expect([401.4, '50', Number.NaN, -3].map(clampVolumePercent)).toEqual([400, 100, 100, 0])
  expect([gainToSliderPercent(0), gainToVolumePercent(-1), volumePercentToDbLabel(0)]).toEqual([
    0,
    0,
    '-∞ dB',
  ])
})

const clients = (...uids: string[]): TreeNode[] =>
  uids.map((uid, index) => ({
    id: `u-${index + 1}`,
    type: 'user',
    name: uid,
    parentId: 'ch-1',
    meta: { uid },
  }))

test('people get their volume back under whatever client id they come', () => {
  const quiet = { muted: false, volume: 30, latencyMs: 100 }
  saveClientAudioForUid('server', 'bob', quiet)
  const first = hydrateClientAudioFromTree(clients('ada', 'bob'), 'server', {})
  expect(first).toEqual({ 2: { ...quiet, uid: 'bob' } })
  // `toBe` is meant: an unchanged result has to be the same object.
  expect(hydrateClientAudioFromTree(clients('ada', 'bob'), 'server', first)).toBe(first)
  // Bob moves from id 2 to id 1. Eve now has id 2, but the entry there carries Bob's uid, so she
  // does not inherit it.
  expect(hydrateClientAudioFromTree(clients('bob', 'eve'), 'server', first)).toEqual({
    1: { ...quiet, uid: 'bob' },
  })
  expect(hydrateClientAudioFromTree(clients('bob'), 'elsewhere', {})).toEqual({})

  // Default settings are not stored. Bob was the only entry, so the whole key goes.
  saveClientAudioForUid('server', 'bob', DEFAULT_CLIENT_AUDIO)
  expect(localStorage).toHaveLength(0)
})
