import { z } from 'zod'
import { filledText, wholeNumber } from '../messages/fields.ts'

// Times are Unix seconds unless said otherwise.

export const ListBanTriggersRequestSchema = z.object({
  banId: wholeNumber,
  offset: wholeNumber.default(0),
  limit: z.int().min(1).max(500).default(100),
})
export type ListBanTriggersRequest = z.infer<typeof ListBanTriggersRequestSchema>

export const DeleteBanRequestSchema = z.object({ banId: wholeNumber })

const ban = {
  name: z.string().optional(),
  uid: z.string().optional(),
  ip: z.string().optional(),
  reason: z.string().default(''),
  /** 0 bans for good. */
  durationSeconds: wholeNumber.default(0),
}

export const AddBanRequestSchema = z.object({
  ...ban,
  /** A tab's id, or an address or label that only one tab has. Absent acts on the window's tab. */
  connectionId: filledText.optional(),
})
export type AddBanRequest = z.infer<typeof AddBanRequestSchema>

export const EditBanRequestSchema = z.object({ banId: wholeNumber, ...ban })
export type EditBanRequest = z.infer<typeof EditBanRequestSchema>

export const BanEntrySchema = z.object({
  banId: wholeNumber,
  ...ban,
  /** Of the person with the unique id. */
  lastNickname: z.string().optional(),
  invokerName: z.string().optional(),
  invokerUid: z.string().optional(),
  created: wholeNumber.optional(),
})
export type BanEntry = z.infer<typeof BanEntrySchema>

export const BanTriggerEntrySchema = z.object({
  nickname: z.string().default(''),
  uniqueId: z.string().default(''),
  hardwareId: z.string().default(''),
  ip: z.string().default(''),
  /** Milliseconds since 1970; 0 when unknown. */
  timestamp: wholeNumber.default(0),
})
export type BanTriggerEntry = z.infer<typeof BanTriggerEntrySchema>
