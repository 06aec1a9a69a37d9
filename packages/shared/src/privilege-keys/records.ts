import { z } from 'zod'
import { filledText, positiveNumber, textOfLength, wholeNumber } from '../messages/fields.ts'

// Channels and groups are the server's numeric ids here, times are Unix seconds.

export const PrivilegeKeyRequestedSchema = z.object({ serverName: z.string() })

export const UsePrivilegeKeyRequestSchema = z.object({ token: filledText })

export const CreatePrivilegeKeyRequestSchema = z.object({
  /** 0 gives a server group, 1 a channel group. */
  type: z.literal([0, 1]).default(0),
  groupId: positiveNumber,
  channelId: wholeNumber.default(0),
  description: z.string().default(''),
})
export type CreatePrivilegeKeyRequest = z.infer<typeof CreatePrivilegeKeyRequestSchema>

export const DeletePrivilegeKeyRequestSchema = z.object({ token: filledText })

export const GetPrivilegeKeyActionsSchema = z.object({ token: filledText })

export const EditPrivilegeKeySchema = z.object({
  token: filledText,
  /** Absent keeps the description. */
  description: textOfLength(0, 255).optional(),
  deleteActionIds: z.array(positiveNumber).default([]),
})
export type EditPrivilegeKey = z.infer<typeof EditPrivilegeKeySchema>

export const PrivilegeKeyEntrySchema = z.object({
  token: z.string(),
  tokenId: wholeNumber.optional(),
  type: wholeNumber.default(0),
  groupId: wholeNumber.default(0),
  channelId: wholeNumber.default(0),
  created: wholeNumber.optional(),
  description: z.string().default(''),
})
export type PrivilegeKeyEntry = z.infer<typeof PrivilegeKeyEntrySchema>

export const PrivilegeKeyActionSchema = z.object({
  actionId: wholeNumber,
  type: wholeNumber,
  id1: wholeNumber.default(0),
  id2: wholeNumber.default(0),
  text: z.string().default(''),
})
export type PrivilegeKeyAction = z.infer<typeof PrivilegeKeyActionSchema>
