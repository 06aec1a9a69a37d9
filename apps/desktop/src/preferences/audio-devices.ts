import { defaultNativeAudioBackend } from '@brondal/shared/audio/backends.ts'
import type { PersistedAudioPreferences } from '@brondal/shared/records/audio.ts'

const backend = defaultNativeAudioBackend(process.platform)

/** What applies until people choose their devices and how their voice is treated. */
export const DEFAULT_AUDIO_DEVICE_PREFERENCES: PersistedAudioPreferences = {
  inputDeviceId: 'default',
  outputDeviceId: 'default',
  inputDeviceName: '',
  outputDeviceName: '',
  captureBackend: backend,
  playbackBackend: backend,
  masterVolume: 70,
  microphoneVolume: 100,
  playbackBoost: 100,
  voiceActivation: false,
  pushToTalk: true,
  activationThreshold: 50,
  rnnoise: false,
  noiseSuppressionStrength: 0,
  autoGain: false,
  voiceActivationMode: 'volume-gate',
  echoCancellation: false,
}
