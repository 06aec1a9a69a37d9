import { expect, test, vi } from 'vitest'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from './audio-preferences.ts'
import type { Voice } from './contract.ts'
import { createVolumes } from './volumes.ts'

test('a volume holds at once and is kept, and one that cannot be read changes nothing', () => {
  const choices = { ...DEFAULT_AUDIO_DEVICE_PREFERENCES }
  const persistDevicePreferences = vi.fn()
  const applySettings = vi.fn()
  const service = { persistDevicePreferences, getSharedNativeVoice: () => ({ applySettings }) }
  const volumes = createVolumes({ choices, service } as unknown as Voice)

  volumes.setMasterVolume(55.5)
  volumes.setMasterVolume(Number.NaN)
  volumes.setVoiceActivationMode('Automatic')
  volumes.setNoiseSuppressionStrength(250)
  expect(choices).toMatchObject({
    masterVolume: 55.5,
    voiceActivationMode: 'volume-gate',
    noiseSuppressionStrength: 100,
  })
  expect(applySettings).toHaveBeenLastCalledWith(choices)
  expect(persistDevicePreferences).toHaveBeenCalled()
})
