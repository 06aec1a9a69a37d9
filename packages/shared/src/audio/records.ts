import { z } from 'zod'
import { positiveNumber } from '../messages/fields.ts'
import { VOICE_ACTIVATION_MODES } from './voice-activation.ts'
import { DEFAULT_VOICE_OPTIONS, MONO_SOUND_MODES, type VoiceOptions } from './voice-options.ts'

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

const byDefault = DEFAULT_VOICE_OPTIONS
/** What cannot be read counts as not chosen. */
export const VoiceOptionsSchema = z.object({
  pttDelay: z.boolean().catch(byDefault.pttDelay),
  pttDelaySec: z.number().min(0).max(2).catch(byDefault.pttDelaySec),
  autoVolume: z.boolean().catch(byDefault.autoVolume),
  ownMicClicks: z.boolean().catch(byDefault.ownMicClicks),
  otherMicClicks: z.boolean().catch(byDefault.otherMicClicks),
  comfortNoise: z.boolean().catch(byDefault.comfortNoise),
  comfortNoiseDb: z.number().min(-80).max(-20).catch(byDefault.comfortNoiseDb),
  monoSoundMode: z.enum(MONO_SOUND_MODES).catch(byDefault.monoSoundMode),
  force3dPositions: z.boolean().catch(byDefault.force3dPositions),
}) satisfies z.ZodType<VoiceOptions>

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
  ...VoiceOptionsSchema.shape,
})
export type PersistedAudioPreferences = z.infer<typeof PersistedAudioPreferencesSchema>

/** A device by its id. The name finds it again after the system renumbered its devices. */
export const AudioDeviceChoiceSchema = z.union([
  z.string(),
  z.object({ id: z.string(), name: z.string().optional() }),
])
export type AudioDeviceChoice = z.infer<typeof AudioDeviceChoiceSchema>

/** What people set for one client on their side only. Absent fields stay as they are. */
export const ClientLocalAudioSchema = z.object({
  clientId: positiveNumber,
  /** Percent. */
  volume: z.number().optional(),
  muted: z.boolean().optional(),
  latencyMs: z.number().optional(),
  /** Who it is and on which server: client ids are given out again. Where the page leaves it out, its tab tells. */
  uniqueId: z.string().optional(),
  serverKey: z.string().optional(),
})
export type ClientLocalAudio = z.infer<typeof ClientLocalAudioSchema>

/** A server without a unique id has an empty one. */
export const MutedClientSchema = z.object({
  serverUniqueId: z.string(),
  uniqueId: z.string(),
  muted: z.boolean(),
})
export type MutedClient = z.infer<typeof MutedClientSchema>

/** How people sound here, by the key of their server and their unique id. */
export const StoredClientAudioSchema = z.record(
  z.string(),
  z.record(z.string(), z.object({ volume: z.number(), muted: z.boolean(), latencyMs: z.number() })),
)
export type StoredClientAudio = z.infer<typeof StoredClientAudioSchema>

export const MicLevelEventSchema = z.object({ level: z.number() })
