/*
 * Checks both ends of a stored device choice: how it is cleaned up before it is kept, and what
 * remains of it after a device has opened. Both tables name the platform, so the results don't
 * depend on the machine that runs them.
 */
import { expect, test } from 'vitest'
import { normalizeDeviceSelection, reconcileDevicePreferenceAfterOpen } from './selection.ts'

const followsDefault = { id: 'default', name: '' }
const headset = { id: 'ma-pulse-out:usb-1', name: 'Headset' }
const speakers = { id: 'ma-pulse-out:pci', name: 'Speakers' }

// Linux drops the name along with an id that means the default. On Windows "communications" stays
// a choice of its own, and only the spaces around the name go.
test.each([
  { stored: { id: ' ', name: 'Headset' }, platform: 'linux', kept: followsDefault },
  { stored: { id: 'communications', name: 'Headset' }, platform: 'linux', kept: followsDefault },
  { stored: { id: 'Headset_ALSA', name: 'Headset' }, platform: 'linux', kept: followsDefault },
  {
    stored: { id: 'communications', name: ' Headset ' },
    platform: 'win32',
    kept: { id: 'communications', name: 'Headset' },
  },
])('$stored is kept as $kept on $platform', ({ stored, platform, kept }) => {
  expect(normalizeDeviceSelection(stored, platform)).toEqual(kept)
})

// `keptExplicit` is true just where the opened device shares neither id nor name with the choice.
// A headset that moves from usb-1 to usb-2 still matches by name, so its new id is kept.
test.each([
  { when: 'it opens', chosen: headset, opened: headset, kept: headset },
  { when: 'another one opens', chosen: headset, opened: speakers, kept: headset, keptExplicit: true },
  {
    when: 'it was plugged in elsewhere',
    chosen: headset,
    opened: { ...headset, id: 'ma-pulse-out:usb-2' },
    kept: { ...headset, id: 'ma-pulse-out:usb-2' },
  },
  { when: 'Linux follows its default', chosen: followsDefault, opened: speakers, kept: followsDefault },
  {
    when: 'Windows has opened its default',
    chosen: followsDefault,
    opened: speakers,
    kept: speakers,
    platform: 'win32',
  },
])(
  'of a choice stays $kept.id when $when',
  ({ chosen, opened, kept, keptExplicit = false, platform = 'linux' }) => {
    expect(reconcileDevicePreferenceAfterOpen(chosen, opened, platform)).toEqual({ ...kept, keptExplicit })
  },
)
