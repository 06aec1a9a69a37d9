import { z } from 'zod'
import { filledText, positiveNumber, textOfLength, wholeNumber } from './fields.ts'

// Times in these records are Unix seconds, as the server gives them.

export const ComplaintEntrySchema = z.object({
  targetDatabaseId: positiveNumber,
  targetName: z.string(),
  fromDatabaseId: positiveNumber,
  fromName: z.string(),
  message: z.string(),
  timestamp: z.int(),
})
export type ComplaintEntry = z.infer<typeof ComplaintEntrySchema>

export const ListComplaintsSchema = z.object({
  /** Absent lists the complaints about everyone. */
  targetDatabaseId: positiveNumber.optional(),
})
export type ListComplaints = z.infer<typeof ListComplaintsSchema>

export const AddComplaintSchema = z.object({
  targetDatabaseId: positiveNumber,
  message: textOfLength(1, 2000),
})
export type AddComplaint = z.infer<typeof AddComplaintSchema>

export const DeleteComplaintSchema = z.object({
  targetDatabaseId: positiveNumber,
  fromDatabaseId: positiveNumber,
})
export type DeleteComplaint = z.infer<typeof DeleteComplaintSchema>

export const DeleteComplaintsSchema = z.object({ targetDatabaseId: positiveNumber })
export type DeleteComplaints = z.infer<typeof DeleteComplaintsSchema>

export const OfflineMessageSummarySchema = z.object({
  id: z.string(),
  senderUid: z.string(),
  senderName: z.string(),
  subject: z.string(),
  timestamp: z.int(),
  read: z.boolean(),
})
export type OfflineMessageSummary = z.infer<typeof OfflineMessageSummarySchema>

export const OfflineMessageSchema = OfflineMessageSummarySchema.extend({ message: z.string() })
export type OfflineMessage = z.infer<typeof OfflineMessageSchema>

export const GetOfflineMessageSchema = z.object({ id: filledText })
export type GetOfflineMessage = z.infer<typeof GetOfflineMessageSchema>

export const DeleteOfflineMessageSchema = GetOfflineMessageSchema
export type DeleteOfflineMessage = z.infer<typeof DeleteOfflineMessageSchema>

export const SendOfflineMessageSchema = z.object({
  recipientUid: filledText,
  subject: filledText,
  message: filledText,
})
export type SendOfflineMessage = z.infer<typeof SendOfflineMessageSchema>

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
export type DeleteTemporaryServerPassword = z.infer<typeof DeleteTemporaryServerPasswordSchema>

export const PermissionOverviewQuerySchema = z.object({
  clientDatabaseId: positiveNumber,
  channelId: wholeNumber,
})
export type PermissionOverviewQuery = z.infer<typeof PermissionOverviewQuerySchema>

export const PermissionOverviewEntrySchema = z.object({
  /** 0 a server group, 1 the client, 2 a channel, 3 a channel group, 4 the client in a channel. */
  type: z.int(),
  id1: z.int(),
  id2: z.int(),
  /** Without the server's grant bit: `granted` holds that. */
  permissionId: z.int(),
  value: z.number(),
  negated: z.boolean(),
  skip: z.boolean(),
  /** The row holds the power needed to change the permission, not the permission's value. */
  granted: z.boolean(),
})
export type PermissionOverviewEntry = z.infer<typeof PermissionOverviewEntrySchema>

export const ServerLogQuerySchema = z.object({
  lines: z.int().min(1).max(1000).default(100),
  /** The `lastPosition` of the page before; absent reads the newest lines. */
  beginPosition: wholeNumber.optional(),
  /** The log of the whole server instance instead of the virtual server's. */
  instance: z.boolean().default(false),
})
export type ServerLogQuery = z.infer<typeof ServerLogQuerySchema>

export const ServerLogPageSchema = z.object({
  lines: z.array(z.string()),
  /** Where older lines begin; 0 when there are none. */
  lastPosition: wholeNumber,
})
export type ServerLogPage = z.infer<typeof ServerLogPageSchema>
