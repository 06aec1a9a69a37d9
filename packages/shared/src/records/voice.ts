import { z } from 'zod'
import { positiveNumber, wholeNumber } from './fields.ts'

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

/** How people sound here, by the key of their server and their unique id. */
export const StoredClientAudioSchema = z.record(
  z.string(),
  z.record(z.string(), z.object({ volume: z.number(), muted: z.boolean(), latencyMs: z.number() })),
)
export type StoredClientAudio = z.infer<typeof StoredClientAudioSchema>

export const PttConfigSchema = z.object({ enabled: z.boolean(), binding: z.string() })
export type PttConfig = z.infer<typeof PttConfigSchema>

/** A whisper list with its hotkey, and whom it reaches on the server of `serverKey`. */
export const WhisperHoldBindingSchema = z.object({
  id: z.string(),
  binding: z.string(),
  clientIds: z.array(z.number()).optional(),
  channelIds: z.array(z.number()).optional(),
  targetUids: z.array(z.string()).optional(),
  targetChannelIds: z.array(z.number()).optional(),
  /** All targets of the list, whatever their server. */
  targetCount: wholeNumber.optional(),
  label: z.string().optional(),
  serverKey: z.string().optional(),
})
export type WhisperHoldBinding = z.infer<typeof WhisperHoldBindingSchema>

export const HotkeyActionBindingSchema = z.object({ id: z.string(), binding: z.string() })
export type HotkeyActionBinding = z.infer<typeof HotkeyActionBindingSchema>

export const RecordingResultSchema = z.object({
  /** Nothing was recorded. */
  empty: z.boolean(),
  /** Where the file is. Absent when people did not want it. */
  path: z.string().optional(),
})
export type RecordingResult = z.infer<typeof RecordingResultSchema>

/** A sound file by its path, or by its name in a sound pack. */
export const PlayLocalSoundRequestSchema = z.object({
  path: z.string().optional(),
  packId: z.string().optional(),
  file: z.string().optional(),
  /** 0 to 1. */
  volume: z.number().optional(),
})
export type PlayLocalSoundRequest = z.infer<typeof PlayLocalSoundRequestSchema>

/** Opus for voice, which every server takes. */
export const DEFAULT_VOICE_CODEC = 4

export const OutgoingVoiceFrameSchema = z.object({
  codec: wholeNumber.default(DEFAULT_VOICE_CODEC),
  data: z.instanceof(Uint8Array),
})
export type OutgoingVoiceFrame = z.infer<typeof OutgoingVoiceFrameSchema>

export const IncomingVoiceFrameSchema = z.object({
  connectionId: z.string(),
  clientId: z.number(),
  codec: z.number(),
  data: z.instanceof(Uint8Array),
})
export type IncomingVoiceFrame = z.infer<typeof IncomingVoiceFrameSchema>

export const WhisperErrorEventSchema = z.object({
  code: z.enum(['no_server_targets', 'list_empty', 'targets_unresolved', 'mic_muted']),
  message: z.string(),
})
export type WhisperErrorEvent = z.infer<typeof WhisperErrorEventSchema>

export const MicLevelEventSchema = z.object({ level: z.number() })
export type MicLevelEvent = z.infer<typeof MicLevelEventSchema>
