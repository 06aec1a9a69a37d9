import { z } from 'zod'
import { WhisperTargetSchema } from './chat.ts'

/** What the pages know of an identity. The private key stays in the main process. */
export const IdentityInfoSchema = z.object({
  id: z.string(),
  name: z.string(),
  securityLevel: z.number(),
  uniqueId: z.string().optional(),
  isDefault: z.boolean().optional(),
  hasPrivateKey: z.boolean().optional(),
})
export type IdentityInfo = z.infer<typeof IdentityInfoSchema>

/** A name of blanks alone passes: the identity then keeps its old name. */
export const RenameIdentityRequestSchema = z.object({
  id: z.string(),
  name: z.string().min(1),
})
export type RenameIdentityRequest = z.infer<typeof RenameIdentityRequestSchema>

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
