/*
 * Checks how the preferences file is read, repaired and written, with a real folder for every test
 * that is removed afterwards. Saving runs in the background, so tests wait for `allSaved` before
 * they look at the disk.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { allSaved } from '../settings/save-json.ts'
import { AudioDevicePreferencesService, DEFAULT_AUDIO_DEVICE_PREFERENCES } from './audio-preferences.ts'

let folder: string
let path: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'audio-devices-'))
  path = join(folder, 'audio-device-prefs.json')
  vi.spyOn(console, 'info').mockReturnValue()
  // Backends are fitted to the platform while reading, so the results must not depend on the
  // machine that runs the tests.
  vi.spyOn(process, 'platform', 'get').mockReturnValue('linux')
})
afterEach(async () => {
  // Writes that are still under way must finish before their folder is removed.
  await allSaved()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

test('there are only defaults until the first choice', async () => {
  const service = new AudioDevicePreferencesService(folder)
  expect([service.get(), service.hasStoredPreferences()]).toEqual([DEFAULT_AUDIO_DEVICE_PREFERENCES, false])
  await allSaved()
  // Asking for the defaults must not create a file.
  expect(existsSync(path)).toBe(false)

  service.patch({ masterVolume: 30 })
  await allSaved()
  expect(service.hasStoredPreferences()).toBe(true)
  // A second service has nothing in memory, so the 30 must come from the disk.
  expect(new AudioDevicePreferencesService(folder).get().masterVolume).toBe(30)
})

// The rows name just what differs from the defaults. The old switch alone means strength 70, but a
// stored strength of 0 overrules it. Numbers out of range are cut, as 260 to 200 and -5 to 0,
// while unreadable values give way to the default. A key that is not known here survives.
test.each([
  { stored: { rnnoise: true }, read: { rnnoise: true, noiseSuppressionStrength: 70 } },
  {
    stored: { rnnoise: true, noiseSuppressionStrength: 0 },
    read: { rnnoise: false, noiseSuppressionStrength: 0 },
  },
  { stored: { playbackBoost: 260, microphoneVolume: -5 }, read: { playbackBoost: 200, microphoneVolume: 0 } },
  { stored: { masterVolume: 0, activationThreshold: 0 }, read: { masterVolume: 0, activationThreshold: 50 } },
  { stored: { masterVolume: 'loud', autoGain: 'yes' }, read: { masterVolume: 70, autoGain: false } },
  { stored: { voiceActivationMode: 'hybrid' }, read: { voiceActivationMode: 'hybrid' } },
  { stored: { ofTomorrow: 1 }, read: { ofTomorrow: 1 } },
  { stored: null, read: {} },
])('$stored is read as $read', ({ stored, read }) => {
  writeFileSync(path, JSON.stringify(stored))
  expect(new AudioDevicePreferencesService(folder).get()).toEqual({
    ...DEFAULT_AUDIO_DEVICE_PREFERENCES,
    ...read,
  })
})

test('what this system knows by another name is written anew', async () => {
  writeFileSync(
    path,
    JSON.stringify({
      inputDeviceId: 'Headset_ALSA',
      inputDeviceName: 'Headset',
      captureBackend: 'pipewire',
      playbackBackend: 'pulse',
    }),
  )
  // Opening the service must be enough to rewrite the file; nothing is patched here.
  new AudioDevicePreferencesService(folder)
  await allSaved()
  // The unknown id and its name are dropped and `pipewire` becomes `auto`, while `pulse` is valid
  // and stays.
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({
    ...DEFAULT_AUDIO_DEVICE_PREFERENCES,
    playbackBackend: 'pulse',
  })
  expect(vi.mocked(console.info).mock.calls.flat()).toEqual([
    '[audio-prefs] legacy input device id Headset_ALSA → system default',
    '[audio-prefs] backend pipewire/pulse → auto/pulse',
  ])
})
