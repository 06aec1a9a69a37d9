// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { connectBridge } from '../testing/bridge.ts'
import { connectSoundDevices } from '../testing/sound-devices.ts'
import { applyPersistedAudioSettings, mergePersistedAudioPreferences } from './startup-preferences.ts'

beforeEach(() => {
  localStorage.clear()
  connectSoundDevices()
})

const NOTHING_CHOSEN = mergePersistedAudioPreferences(null)
const headset = { inputDeviceId: 'headset', inputDeviceName: 'Headset' }
const systemDefault = { inputDeviceId: 'default', inputDeviceName: '' }

test.each([
  { pages: {}, main: {}, merged: { masterVolume: 70, pushToTalk: true, noiseSuppressionStrength: 0 } },
  { pages: { masterVolume: '150' }, main: { masterVolume: 30 }, merged: { masterVolume: 100 } },
  { pages: { masterVolume: 'loud' }, main: { masterVolume: 30 }, merged: { masterVolume: 30 } },
  { pages: { activationThreshold: '0.5' }, main: {}, merged: { activationThreshold: 88 } },
  { pages: { captureBackend: 'pipewire' }, main: {}, merged: { captureBackend: 'auto' } },
  // Only an older version has stored the switch alone.
  { pages: { rnnoise: 'true' }, main: null, merged: { rnnoise: true, noiseSuppressionStrength: 70 } },
  { pages: { rnnoise: 'true' }, main: {}, merged: { rnnoise: false, noiseSuppressionStrength: 0 } },

  { pages: headset, main: null, merged: headset },
  { pages: headset, main: systemDefault, platform: 'linux', merged: systemDefault },
  { pages: headset, main: systemDefault, platform: 'win32', merged: headset },
  { pages: systemDefault, main: headset, platform: 'win32', merged: headset },
] as const)('pages remember $pages, the main process $main', ({ pages, main, merged, ...on }) => {
  for (const [name, text] of Object.entries(pages))
    localStorage.setItem(`brondal.settings.audio.${name}`, text)
  const record = { ...NOTHING_CHOSEN, ...main, storedOnDisk: main !== null }
  const platform = 'platform' in on ? on.platform : 'linux'
  expect(mergePersistedAudioPreferences(record, platform)).toMatchObject(merged)
})

test('what people change while the sound system opens stays', async () => {
  const opened = Promise.withResolvers<void>()
  connectBridge((name) => (name === 'voice.applyStartupPreferences' ? opened.promise : null))
  const start = applyPersistedAudioSettings()
  writeSetting('brondal.settings.audio.microphoneVolume', 250)
  opened.resolve()
  await start
  expect(readSetting('brondal.settings.audio.microphoneVolume')).toBe(250)
})

test('what the main process refuses is not stored', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  connectBridge((name) => {
    if (name === 'voice.applyStartupPreferences') throw new Error('no')
  })
  await applyPersistedAudioSettings()
  expect([localStorage.length, warn.mock.calls.length]).toEqual([0, 1])
  warn.mockRestore()
})
