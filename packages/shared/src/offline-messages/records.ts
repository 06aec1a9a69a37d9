/*
 * Defines what the requests for offline messages take and give. Reading and deleting need the id
 * alone, so they share one schema.
 */
import { z } from 'zod'
import { filledText } from '../messages/fields.ts'

// Times are Unix seconds, as the server gives them.

export const OfflineMessageSummarySchema = z.object({
  id: z.string(),
  senderUid: z.string(),
  senderName: z.string(),
  subject: z.string(),
  timestamp: z.int(),
  read: z.boolean(),
})
export type OfflineMessageSummary = z.infer<typeof OfflineMessageSummarySchema>

/**
 * Builds on the summary, so a field that becomes required there is required of each full message
 * too.
 */
export const OfflineMessageSchema = OfflineMessageSummarySchema.extend({ message: z.string() })
export type OfflineMessage = z.infer<typeof OfflineMessageSchema>

export const GetOfflineMessageSchema = z.object({ id: filledText })

export const DeleteOfflineMessageSchema = GetOfflineMessageSchema

export const SendOfflineMessageSchema = z.object({
  recipientUid: filledText,
  subject: filledText,
  message: filledText,
})
export type SendOfflineMessage = z.infer<typeof SendOfflineMessageSchema>
