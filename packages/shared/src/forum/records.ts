import { z } from 'zod'
import { filledText, positiveNumber } from '../messages/fields.ts'

export const ForumBadgeSchema = z.object({
  id: z.number(),
  slug: z.string().optional(),
  name: z.string(),
  imageUrl: z.string(),
  /** Counted from 1. */
  slot: z.number().optional(),
  description: z.string().optional(),
  redeemedAt: z.string().optional(),
})
export type ForumBadge = z.infer<typeof ForumBadgeSchema>

export const ForumBadgesStateSchema = z.object({
  /** What others see: the permanent badges, then the equipped ones. */
  badges: z.array(ForumBadgeSchema),
  owned: z.array(ForumBadgeSchema),
  equipMax: positiveNumber.default(3),
  /** Always shown, without taking a slot. */
  permanentBadges: z.array(ForumBadgeSchema).default([]),
  /** The badge that the last code gave. */
  redeemed: ForumBadgeSchema.optional(),
})
export type ForumBadgesState = z.infer<typeof ForumBadgesStateSchema>

export const ForumBadgeRedeemSchema = z.object({ code: filledText })
export type ForumBadgeRedeem = z.infer<typeof ForumBadgeRedeemSchema>

/** In the order of the slots. */
export const ForumBadgeEquipSchema = z.object({ badgeIds: z.array(positiveNumber).max(8) })
export type ForumBadgeEquip = z.infer<typeof ForumBadgeEquipSchema>

export const ForumLoginSchema = z.object({
  /** The forum takes the e-mail address as well. */
  username: filledText,
  password: filledText,
})
export type ForumLogin = z.infer<typeof ForumLoginSchema>

export const ForumIdentitySchema = z.object({
  username: z.string(),
  userId: z.number(),
  email: z.string().optional(),
  avatarUrl: z.string().optional(),
  /** Its signed identity can be used on servers. */
  verified: z.boolean(),
  isStaff: z.boolean().optional(),
  isPremium: z.boolean().optional(),
  badges: z.array(ForumBadgeSchema).optional(),
})
export type ForumIdentity = z.infer<typeof ForumIdentitySchema>
