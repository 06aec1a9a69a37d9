/*
 * Says, for each sound preference, how its text in the pages' storage is read, written and
 * replaced when there is none. The table ties one storage key to one `Kind`, which holds the
 * default and the conversions. At startup, the names after the last dot in the keys give the list
 * of fields to merge, and each `read` decides whether a stored text counts or the main process's
 * record is asked instead. Ranges and choices are thus kept in one place for whoever reads the
 * table.
 */
import {
  coerceNativeAudioBackendForPlatform,
  defaultNativeAudioBackend,
  type NativeAudioBackend,
} from '@brondal/shared/audio/backends.ts'
import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { VOICE_ACTIVATION_MODES } from '@brondal/shared/audio/voice-activation.ts'
import { DEFAULT_VOICE_OPTIONS, MONO_SOUND_MODES } from '@brondal/shared/audio/voice-options.ts'
import { hostPlatform } from '../bridge/host-platform.ts'
import { flag, type Kind, number, oneOf, text, wholeNumber } from '../settings/kinds.ts'
import { activationThreshold } from './threshold.ts'

type Field = keyof PersistedAudioPreferences
/**
 * Maps each field of the shared record to its full key, with a `Kind` of the same value type. A
 * field that is added to the record without an entry below, or whose entry has another type, does
 * not compile.
 */
type AudioSettings = {
  [Name in Field as `brondal.settings.audio.${Name}`]: Kind<PersistedAudioPreferences[Name]>
}

/** Of another system, or of an older version, it counts as what comes closest here. */
const backend: Kind<NativeAudioBackend> = {
  byDefault: defaultNativeAudioBackend(hostPlatform),
  // Blank text gives undefined, which the startup merge takes as nothing stored: it goes on to the
  // main process's record and then to `byDefault`. Other text is fitted to this platform.
  read: (stored) => (stored.trim() ? coerceNativeAudioBackendForPlatform(stored, hostPlatform) : undefined),
  write: String,
}

/**
 * The options that take their defaults from here are also gathered by name in `applyVoiceOptions`,
 * so a new one in the shared defaults needs its key in the table below.
 */
const byDefault = DEFAULT_VOICE_OPTIONS

/** What the main process keeps as well. The defaults are the same there. */
export const AUDIO_SETTINGS: AudioSettings = {
  'brondal.settings.audio.inputDeviceId': text('default'),
  'brondal.settings.audio.inputDeviceName': text(),
  'brondal.settings.audio.outputDeviceId': text('default'),
  'brondal.settings.audio.outputDeviceName': text(),
  'brondal.settings.audio.captureBackend': backend,
  'brondal.settings.audio.playbackBackend': backend,
  'brondal.settings.audio.masterVolume': {
    ...wholeNumber(70, { min: 0, max: 100 }),
    changeEvent: 'brd2:master-volume',
  },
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
  'brondal.settings.audio.pttDelay': flag(byDefault.pttDelay),
  'brondal.settings.audio.pttDelaySec': number(byDefault.pttDelaySec, { min: 0, max: 2 }),
  'brondal.settings.audio.autoVolume': flag(byDefault.autoVolume),
  'brondal.settings.audio.ownMicClicks': flag(byDefault.ownMicClicks),
  'brondal.settings.audio.otherMicClicks': flag(byDefault.otherMicClicks),
  'brondal.settings.audio.comfortNoise': flag(byDefault.comfortNoise),
  'brondal.settings.audio.comfortNoiseDb': wholeNumber(byDefault.comfortNoiseDb, { min: -80, max: -20 }),
  'brondal.settings.audio.monoSoundMode': oneOf(MONO_SOUND_MODES, byDefault.monoSoundMode),
  'brondal.settings.audio.force3dPositions': flag(byDefault.force3dPositions),
}
