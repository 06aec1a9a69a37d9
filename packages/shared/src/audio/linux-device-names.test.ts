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
  sink: names.isLinuxPulseSinkName,
  source: names.isLinuxPulseSourceName,
  monitor: names.isLinuxPulseMonitorName,
  default: names.isLinuxGenericDefaultDeviceToken,
  hardware: names.isLinuxAlsaHardwareDeviceName,
  bridge: names.isLinuxAlsaPulseBridgeName,
  plugin: names.isLinuxAlsaPluginDeviceName,
}

test.each([
  { name: 'ALSA_output.pci-0', is: ['endpoint', 'sink'] },
  { name: 'alsa_output.pci-0.monitor', is: ['endpoint', 'sink', 'source', 'monitor'] },
  { name: 'bluez_input.x', is: ['endpoint', 'source'] },
  { name: 'Monitor of Speakers', is: ['monitor'] },
  { name: 'Monitorização de Saída', is: ['monitor'] },
  { name: 'МОНИТОР Динамики', is: ['monitor'] },
  { name: 'Monitorlautsprecher', is: [] },
  { name: 'USB Headset (hw:1,0)', is: ['hardware'] },
  { name: 'plughw:0,3', is: ['hardware'] },
  { name: 'hw:0', is: ['plugin'] },
  { name: 'pulse', is: ['default', 'bridge', 'plugin'] },
  { name: 'default:CARD=PCH', is: ['bridge', 'plugin'] },
  { name: 'surround51', is: ['plugin'] },
  { name: '', is: ['plugin'] },
])('"$name" is $is', ({ name, is }) => {
  expect(Object.entries(tests).flatMap(([kind, holds]) => (holds(name) ? [kind] : []))).toEqual(is)
})
