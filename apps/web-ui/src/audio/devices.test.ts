// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { writeSetting } from '../settings/settings.ts'
import { connectBridge } from '../testing/bridge.ts'
import { connectSoundDevices } from '../testing/sound-devices.ts'
import { devicePickerValue } from './device-choice.ts'
import { extractNameFromSyntheticDeviceId, withoutDriver } from './device-names.ts'
import { listVoiceDevices, type VoiceDevice } from './devices.ts'
import { canRunWebMicTest, findBrowserInputId } from './microphone.ts'
import {
  applyBrowserOutputSinkToMedia,
  clearBrowserOutputSinkCache,
  loadBrowserOutputSinkId,
  refreshBrowserOutputSink,
  resolveBrowserOutputSinkId,
} from './output-sink.ts'

let sound: ReturnType<typeof connectSoundDevices>
beforeEach(() => {
  localStorage.clear()
  clearBrowserOutputSinkCache()
  sound = connectSoundDevices()
  connectBridge(() => ({ inputs: [], outputs: [] }))
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const native = (id: string, name: string, isDefault = false) => ({
  ...{ id, deviceId: id, name, label: name, driver: 'PulseAudio', isDefault },
  ...{ inputDefault: isDefault, outputDefault: isDefault },
})
const output = (deviceId: string, label: string) => ({ kind: 'audiooutput', deviceId, label }) as const
const input = (deviceId: string, label: string) => ({ kind: 'audioinput', deviceId, label }) as const

test('people choose among the devices of whoever plays the voices', async () => {
  sound.devices.push(input('default', 'Default'), input('x1', ''), output('x2', 'Headset'))
  const ofBrowser = await listVoiceDevices()
  expect(ofBrowser).toMatchObject({
    inputs: [{ id: 'x1', name: 'Mikrofon 2', driver: 'WebAudio', isDefault: false }],
    outputs: [{ id: 'x2', name: 'Headset', isDefault: true }],
  })
  connectBridge(() => ({ inputs: [native('', 'Nothing'), native('ma-in:USB', '')], outputs: [] }))
  const ofEngine = await listVoiceDevices()
  expect(ofEngine).toMatchObject({ inputs: [{ id: 'ma-in:USB', name: 'Mikrofon 2' }], outputs: [] })
  expect([canRunWebMicTest('x1', ofBrowser), canRunWebMicTest('x1', ofEngine)]).toEqual([true, false])
})

const listed: VoiceDevice[] = [
  native('ma-pulse-out:alsa_output.pci', 'Speakers'),
  native('ma-pulse-out:alsa_output.usb', 'USB Headset', true),
]
test.each([
  { id: 'ma-pulse-out:alsa_output.pci', shows: 0 },
  { id: 'gone', name: 'speakers (PulseAudio)', shows: 0 },
  { id: 'wasapi-out:Speakers', shows: 0 },
  { id: 'pulse-sink:ALSA_OUTPUT.PCI', shows: 0 },
  { id: 'gone', shows: 1 },
  { id: 'default', platform: 'win32', shows: 1 },
] as const)('a stored "$id" is shown as device $shows', ({ id, shows, ...stored }) => {
  const { name, platform } = { name: '', platform: 'linux' as const, ...stored }
  expect(devicePickerValue(listed, id, name, platform)).toBe(listed[shows]!.id)
})

test('only Linux offers what the system chooses', () => {
  expect([devicePickerValue(listed, ''), devicePickerValue([], 'x1')]).toEqual(['default', 'x1'])
})

test.each([
  { id: 'ma-out:Speakers', name: 'Speakers' },
  { id: 'MA-wasapi-in: USB: 2 ', name: 'USB: 2' },
  { id: 'coreaudio-out:Built-in', name: 'Built-in' },
  { id: 'pulse-source:alsa_input.usb', name: 'alsa_input.usb' },
  { id: 'ma-miniaudio-out:Speakers', name: '' },
  { id: 'f00d', name: '' },
])('the name in "$id" is "$name"', ({ id, name }) => {
  expect(extractNameFromSyntheticDeviceId(id)).toBe(name)
})

test('a driver behind a name is left out, a part of the name is not', () => {
  expect(['Headset (ALSA)', 'Realtek(R) Audio', 'Speakers (Realtek(R) Audio)'].map(withoutDriver)).toEqual([
    'Headset',
    'Realtek(R) Audio',
    'Speakers (Realtek(R) Audio)',
  ])
})

test.each([
  { id: 'ma-out:Logi Speakers', name: '', found: 'x3' },
  { id: 'ma-out:gone', name: 'Headset (PulseAudio)', found: 'x1' },
  // Two of them have this name.
  { id: 'x2', name: 'Headset', found: 'x2' },
  { id: 'default', name: '', found: 'default' },
  { id: 'ma-out:gone', name: 'Something else', found: '' },
])('the browser plays "$name" of $id through "$found"', async ({ id, name, found }) => {
  sound.devices.push(output('default', 'Default'), output('x1', 'Headset'), output('x2', 'Headset'))
  sound.devices.push(output('x3', 'Logi Z120 USB'))
  expect(await resolveBrowserOutputSinkId(id, name)).toBe(found)
})

test('the chosen output is looked for once, and again when it does not open', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const look = vi.spyOn(sound.mediaDevices, 'enumerateDevices')
  expect([await refreshBrowserOutputSink(), look.mock.calls.length]).toEqual(['default', 0])
  sound.devices.push(output('x1', 'Headset'))
  writeSetting('brondal.settings.audio.outputDeviceName', 'Headset')
  expect([await refreshBrowserOutputSink(), await resolveBrowserOutputSinkId()]).toEqual(['x1', 'x1'])
  const context = new AudioContext()
  await applyBrowserOutputSinkToMedia(context)
  expect([context, look.mock.calls.length]).toMatchObject([{ sinkId: 'x1' }, 1])

  vi.spyOn(context, 'setSinkId').mockRejectedValueOnce(new Error('gone'))
  await applyBrowserOutputSinkToMedia(context)
  expect([loadBrowserOutputSinkId(), warn.mock.calls.length]).toEqual(['', 1])
  await applyBrowserOutputSinkToMedia(context)
  expect(look).toHaveBeenCalledTimes(2)
})

test('the chosen microphone is found by its name, else it is the default one', async () => {
  sound.devices.push(input('default', 'Default'), input('x1', 'USB Headset'), output('x2', 'USB Headset'))
  const found = [
    ['x1'],
    ['ma-pulse-in:alsa_input.usb', 'usb headset'],
    ['wasapi-in:USB Headset'],
    ['gone'],
    ['default', 'USB'],
  ]
  expect(await Promise.all(found.map(([id, name]) => findBrowserInputId(id!, name)))).toEqual([
    ...['x1', 'x1', 'x1'],
    ...['', ''],
  ])
})
