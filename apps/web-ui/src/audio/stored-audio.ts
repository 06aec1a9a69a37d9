import {
  coerceNativeAudioBackendForPlatform,
  defaultNativeAudioBackend,
  type NativeAudioBackend,
} from '@brondal/shared/audio/backends.ts'
import { VOICE_ACTIVATION_MODES } from '@brondal/shared/audio/voice-activation.ts'
import type { PersistedAudioPreferences } from '@brondal/shared/records/audio.ts'
import { flag, type Kind, oneOf, text, wholeNumber } from '../settings/kinds.ts'
import { hostPlatform } from './host-platform.ts'
import { activationThreshold } from './threshold.ts'

type Field = keyof PersistedAudioPreferences
type AudioSettings = {
  [Name in Field as `brondal.settings.audio.${Name}`]: Kind<PersistedAudioPreferences[Name]>
}

/** Of another system, or of an older version, it counts as what comes closest here. */
const backend: Kind<NativeAudioBackend> = {
  byDefault: defaultNativeAudioBackend(hostPlatform),
  read: (stored) => (stored.trim() ? coerceNativeAudioBackendForPlatform(stored, hostPlatform) : undefined),
  write: String,
}

/** What the main process keeps as well. The defaults are the same there. */
export const AUDIO_SETTINGS: AudioSettings = {
  'brondal.settings.audio.inputDeviceId': text('default'),
  'brondal.settings.audio.inputDeviceName': text(),
  'brondal.settings.audio.outputDeviceId': text('default'),
  'brondal.settings.audio.outputDeviceName': text(),
  'brondal.settings.audio.captureBackend': backend,
  'brondal.settings.audio.playbackBackend': backend,
  'brondal.settings.audio.masterVolume': wholeNumber(70, { min: 0, max: 100 }),
  'brondal.settings.audio.microphoneVolume': wholeNumber(100, { min: 0, max: 300 }),
  'brondal.settings.audio.playbackBoost': wholeNumber(100, { min: 100, max: 200 }),
  'brondal.settings.audio.pushToTalk': flag(true),
  'brondal.settings.audio.voiceActivation': flag(false),
  'brondal.settings.audio.voiceActivationMode': oneOf(VOICE_ACTIVATION_MODES, 'volume-gate'),
  'brondal.settings.audio.activationThreshold': activationThreshold,
  'brondal.settings.audio.noiseSuppressionStrength': wholeNumber(0, { min: 0, max: 100 }),
  'brondal.settings.audio.rnnoise': flag(false),
  'brondal.settings.audio.autoGain': flag(false),
  'brondal.settings.audio.echoCancellation': flag(false),
}
