import { expect, test, vi } from 'vitest'
import { getPersistedAudioPreferences } from './preferences.ts'
import { openTestVoice } from './testing.ts'
import { setMasterVolume, setNoiseSuppressionStrength, setVoiceActivationMode } from './volumes.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))

test('a volume holds at once and is kept, and one that cannot be read changes nothing', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const { voice, engine } = await openTestVoice()
  const volumes: number[] = []
  engine.set_master_volume = (volume) => void volumes.push(volume)
  setMasterVolume(voice, 55.5)
  setMasterVolume(voice, Number.NaN)
  expect(volumes).toEqual([0.555, 0.555])
  setVoiceActivationMode(voice, 'Automatic')
  setNoiseSuppressionStrength(voice, 250)
  const kept = { masterVolume: 55.5, voiceActivationMode: 'volume-gate', noiseSuppressionStrength: 100 }
  expect([voice.choices, getPersistedAudioPreferences(voice)]).toMatchObject([kept, kept])
})
