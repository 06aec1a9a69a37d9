/*
 * Checks the server nicknames of an account and the requests that change them. A list carries its
 * entries together with the account's limit and the lifetime in days, while a create request holds
 * only the name and where it leads.
 */
import { z } from 'zod'
import { filledText, positiveNumber, wholeNumber } from '../messages/fields.ts'

export const ServerNicknameTargetTypeSchema = z.enum(['domain', 'ip'])
export type ServerNicknameTargetType = z.infer<typeof ServerNicknameTargetTypeSchema>

export const ServerNicknameEntrySchema = z.object({
  id: positiveNumber,
  nickname: z.string(),
  targetType: ServerNicknameTargetTypeSchema,
  host: z.string(),
  port: positiveNumber,
  expiresAt: z.string().optional(),
})
export type ServerNicknameEntry = z.infer<typeof ServerNicknameEntrySchema>

export const ServerNicknameListSchema = z.object({
  items: z.array(ServerNicknameEntrySchema),
  /** How many nicknames the account may hold. */
  max: wholeNumber,
  expiryDays: positiveNumber,
})
export type ServerNicknameList = z.infer<typeof ServerNicknameListSchema>

export const ServerNicknameCreateSchema = z.object({
  nickname: filledText,
  targetType: ServerNicknameTargetTypeSchema,
  host: filledText,
  port: positiveNumber,
})
export type ServerNicknameCreate = z.infer<typeof ServerNicknameCreateSchema>

/**
 * Built on the create schema, so an update sends the whole entry and not just what changed. A
 * field required there becomes required here too.
 */
export const ServerNicknameUpdateSchema = ServerNicknameCreateSchema.extend({ id: positiveNumber })

export const ServerNicknameDeleteSchema = z.object({ id: positiveNumber })
