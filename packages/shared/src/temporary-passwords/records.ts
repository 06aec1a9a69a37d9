import { z } from 'zod'
import { filledText, positiveNumber, textOfLength, wholeNumber } from '../messages/fields.ts'

// Times are Unix seconds, as the server gives them.

export const TemporaryServerPasswordEntrySchema = z.object({
  password: z.string(),
  description: z.string(),
  creatorUid: z.string(),
  creatorName: z.string(),
  start: z.int(),
  end: z.int(),
  /** Where people who join with the password arrive; 0 for no particular channel. */
  channelId: wholeNumber,
})
export type TemporaryServerPasswordEntry = z.infer<typeof TemporaryServerPasswordEntrySchema>

export const CreateTemporaryServerPasswordSchema = z.object({
  password: filledText,
  description: textOfLength(0, 200).default(''),
  durationSeconds: positiveNumber,
  channelId: wholeNumber.default(0),
  channelPassword: z.string().optional(),
})
export type CreateTemporaryServerPassword = z.infer<typeof CreateTemporaryServerPasswordSchema>

export const DeleteTemporaryServerPasswordSchema = z.object({ password: filledText })
