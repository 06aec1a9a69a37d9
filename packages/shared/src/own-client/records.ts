import { z } from 'zod'
import { filledText, textOfLength } from '../messages/fields.ts'

export const SetOwnTalkFlagSchema = z.object({ enabled: z.boolean() })

export const RequestTalkPowerSchema = z.object({
  message: textOfLength(0, 2000).optional(),
  /** Only false withdraws the request. */
  enabled: z.boolean().optional(),
})

export const SetAwayRequestSchema = z.object({
  away: z.boolean(),
  message: z.string().optional(),
  /** Every tab instead of the active one. */
  all: z.boolean().optional(),
})
export type SetAwayRequest = z.infer<typeof SetAwayRequestSchema>

export const SetOwnRecordingRequestSchema = z.object({ recording: z.boolean() })

export const SetOwnNicknameRequestSchema = z.object({
  nickname: textOfLength(1, 30),
  /** A tab's id, or an address or label that only one tab has. Absent acts on the window's tab. */
  connectionId: filledText.optional(),
})
