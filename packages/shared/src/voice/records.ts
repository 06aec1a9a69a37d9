import { z } from 'zod'
import { wholeNumber } from '../messages/fields.ts'
import { WhisperTargetSchema } from '../whisper/records.ts'
import { DEFAULT_VOICE_CODEC } from './codec.ts'

export const VoiceStateSchema = z.object({
  muted: z.boolean(),
  deafened: z.boolean(),
  inputDeviceId: z.string(),
  outputDeviceId: z.string(),
  voiceActivation: z.boolean().optional(),
  /** An idle push-to-talk is not muted, it just does not send. */
  pushToTalk: z.boolean().optional(),
  pttHeld: z.boolean().default(false),
  activationThreshold: z.number().optional(),
  /** Another tab than the active one holds the open microphone. */
  micElsewhereActive: z.boolean().default(false),
  /** The main process captures and plays, so the page's own voice path stays off. */
  nativeVoice: z.boolean().default(false),
  whisperTarget: WhisperTargetSchema.optional(),
  whisperHeld: z.boolean().optional(),
  /** What people hear and say becomes a file. */
  recording: z.boolean().default(false),
})
export type VoiceState = z.infer<typeof VoiceStateSchema>

export const RecordingResultSchema = z.object({
  /** Nothing was recorded. */
  empty: z.boolean(),
  /** Where the file is. Absent when people did not want it. */
  path: z.string().optional(),
})
export type RecordingResult = z.infer<typeof RecordingResultSchema>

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
