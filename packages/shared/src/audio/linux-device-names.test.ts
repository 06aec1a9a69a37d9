import { expect, test } from 'vitest'
import * as names from './linux-device-names.ts'

test.each([
  { text: ' USB Headset (hw:1,0) ', base: 'USB Headset' },
  { text: 'USB Headset: Audio (hw:1,0)_ALSA', base: 'USB Headset: Audio' },
  { text: 'Speakers_pipewire', base: 'Speakers' },
  { text: 'ma-pulse-out:alsa_output.pci-0', base: 'alsa_output.pci-0' },
  { text: 'Pulse-Source:bluez_input.x', base: 'bluez_input.x' },
  { text: '  ', base: '' },
])('the base name of "$text" is "$base"', ({ text, base }) => {
  expect(names.linuxAudioDeviceBaseName(text)).toBe(base)
})

const tests = {
  endpoint: names.isLinuxPulseEndpointName,
  default: names.isLinuxGenericDefaultDeviceToken,
  bridge: names.isLinuxAlsaPulseBridgeName,
}

test.each([
  { name: 'ALSA_output.pci-0', is: ['endpoint'] },
  { name: 'bluez_input.x', is: ['endpoint'] },
  { name: 'USB Headset (hw:1,0)', is: [] },
  { name: 'pulse', is: ['default', 'bridge'] },
  { name: 'default:CARD=PCH', is: ['bridge'] },
  { name: 'surround51', is: [] },
  { name: '', is: [] },
])('"$name" is $is', ({ name, is }) => {
  expect(Object.entries(tests).flatMap(([kind, holds]) => (holds(name) ? [kind] : []))).toEqual(is)
})
