import { z } from 'zod'
import { VOICE_ACTIVATION_MODES } from '../audio/voice-activation.ts'

export const NativeAudioBackendSchema = z.enum([
  'wasapi',
  'dsound',
  'auto',
  'pulse',
  'alsa',
  'pipewire',
  'miniaudio',
  'coreaudio',
])
export type NativeAudioBackend = z.infer<typeof NativeAudioBackendSchema>

const AudioDeviceEntrySchema = z.object({
  id: z.string(),
  /** Equal to `id`, under the name that the browser's own device lists use. */
  deviceId: z.string(),
  /** Name and driver, as lists show them. */
  label: z.string(),
  name: z.string(),
  driver: z.string(),
  isDefault: z.boolean(),
})
export type AudioDeviceEntry = z.infer<typeof AudioDeviceEntrySchema>

/** Both lists are empty while no native voice engine is available. */
export const AudioDeviceListSchema = z.object({
  inputs: z.array(AudioDeviceEntrySchema.extend({ inputDefault: z.boolean() })),
  outputs: z.array(AudioDeviceEntrySchema.extend({ outputDefault: z.boolean() })),
})
export type AudioDeviceList = z.infer<typeof AudioDeviceListSchema>

export const VoiceActivationModeSchema = z.enum(VOICE_ACTIVATION_MODES)

/**
 * The stored audio preferences. The numbers carry no limits here: the voice service brings each into its range,
 * where a refusal would lose all the other settings too.
 */
export const PersistedAudioPreferencesSchema = z.object({
  inputDeviceId: z.string(),
  outputDeviceId: z.string(),
  inputDeviceName: z.string(),
  outputDeviceName: z.string(),
  captureBackend: NativeAudioBackendSchema,
  playbackBackend: NativeAudioBackendSchema,
  masterVolume: z.number(),
  microphoneVolume: z.number(),
  /** 100 to 200 percent; 100 is off. */
  playbackBoost: z.number().default(100),
  voiceActivation: z.boolean(),
  pushToTalk: z.boolean(),
  activationThreshold: z.number(),
  /** The older on/off form of `noiseSuppressionStrength`, kept equal to it being above 0. */
  rnnoise: z.boolean().default(false),
  /** 0 (off) to 100. */
  noiseSuppressionStrength: z.number().default(0),
  autoGain: z.boolean().default(false),
  voiceActivationMode: VoiceActivationModeSchema.catch('volume-gate'),
  echoCancellation: z.boolean().default(false),
})
export type PersistedAudioPreferences = z.infer<typeof PersistedAudioPreferencesSchema>
