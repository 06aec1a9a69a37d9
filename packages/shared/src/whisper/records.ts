import { z } from 'zod'
import { positiveNumber, wholeNumber } from '../messages/fields.ts'

export const WhisperTargetSchema = z.object({
  /** The first target client's id in the channel tree, or empty. */
  userId: z.string().default(''),
  nickname: z.string().default(''),
  clientIds: z.array(positiveNumber).optional(),
  channelIds: z.array(positiveNumber).optional(),
  /** The whisper list that the target came from. */
  listId: z.string().optional(),
  label: z.string().optional(),
})
export type WhisperTarget = z.infer<typeof WhisperTargetSchema>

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

export const WhisperErrorEventSchema = z.object({
  code: z.enum(['no_server_targets', 'list_empty', 'targets_unresolved', 'mic_muted']),
  message: z.string(),
})
export type WhisperErrorEvent = z.infer<typeof WhisperErrorEventSchema>
