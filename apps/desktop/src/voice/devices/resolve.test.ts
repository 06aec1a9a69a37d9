/*
 * Checks which device a stored selection leads to, and by which way, with one fixed list of
 * PulseAudio devices and a few lists of ALSA cards. The list holds two headsets of the same name,
 * so that a match by id can be told from one by name.
 */
import type { AudioDevice } from '@brondal/voice-engine/device.ts'
import { expect, test } from 'vitest'
import { resolveNativeDeviceSelection } from './resolve.ts'

const device = (id: string, name: string, isDefault = false): AudioDevice => ({
  id,
  name,
  driver: 'PulseAudio',
  isDefault,
})
const devices = [
  device('ma-pulse-out:alsa_output.usb-1', 'Gaming Headset'),
  device('ma-pulse-out:alsa_output.usb-2', 'Gaming Headset'),
  device('ma-pulse-out:alsa_output.pci', 'Built-in Audio Analog Stereo', true),
  device('ma-pulse-out:bluez_output.AA', 'Pods'),
]

// "gaming  headset" equals "Gaming Headset" once case and repeated spaces are evened out, and the
// first of the two wins. "Built-in Audio" has 14 characters, enough for a partial match from 12
// on; "Headset" has 7, so the default opens instead.
test.each([
  { chosen: 'ma-pulse-out:alsa_output.usb-2', name: 'Gaming Headset', opens: 'usb-2', via: 'id' },
  { chosen: 'ma-pulse-out:alsa_output.usb-9', name: 'gaming  headset', opens: 'usb-1', via: 'name' },
  { chosen: 'elsewhere', name: 'Built-in Audio', opens: 'pci', via: 'name' },
  { chosen: 'pulse-sink:bluez_output.AA', name: '', opens: 'bluez_output.AA', via: 'name' },
  { chosen: 'wasapi-out:Pods', name: '', opens: 'bluez_output.AA', via: 'name' },
  // Too short to be sure of.
  { chosen: 'elsewhere', name: 'Headset', opens: 'pci', via: 'fallback' },
  { chosen: '', name: '', opens: 'pci', via: 'system-default' },
  { chosen: 'pulse', name: 'Pods', opens: 'pci', via: 'system-default' },
  { chosen: 'Pods_ALSA', name: 'Pods', opens: 'pci', via: 'system-default' },
])('"$chosen", named "$name", opens $opens by its $via', ({ chosen, name, opens, via }) => {
  const resolution = resolveNativeDeviceSelection(devices, { id: chosen, name }, 'linux')
  expect(resolution).toMatchObject({ via, device: { id: expect.stringContaining(opens) } })
})

test('without a default, the device that leads to the sound server counts as one', () => {
  const cards = [device('ma-alsa-out:hw:1,0', 'Headset (hw:1,0)'), device('ma-alsa-out:default', 'default')]
  const resolve = (list: AudioDevice[]) => resolveNativeDeviceSelection(list, { id: 'default', name: '' })
  // Neither card is marked as default, so the one named "default" is preferred although it comes
  // second. Once it is gone, the first device in the list serves.
  expect(resolve(cards).device?.name).toBe('default')
  expect(resolve(cards.slice(0, 1)).device?.name).toBe('Headset (hw:1,0)')
  expect(resolve([])).toEqual({ via: 'none', candidates: [] })
})
