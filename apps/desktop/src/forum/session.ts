import { newLoginKey } from '@brondal/forum-trust/login-key.ts'
import { ForumBadgeSchema } from '@brondal/shared/forum/records.ts'
import { z } from 'zod'

/** A login whose signature has been checked, as it is stored too. */
export const ForumSessionSchema = z.object({
  username: z.string(),
  userId: z.number(),
  email: z.string().optional(),
  avatarUrl: z.string().optional(),
  /** The key with which the forum renews the login. */
  token: z.string(),
  verified: z.literal(true),
  /** The signed document, to the last blank as it came. */
  forumData: z.string(),
  forumProof: z.string(),
  /** Private. The document names its public half, but for logins that were stored before there was one. */
  loginKey: z.string().default(newLoginKey),
  isStaff: z.boolean(),
  isPremium: z.boolean(),
  /** What others see. */
  badges: z.array(ForumBadgeSchema).optional(),
})
export type ForumSession = z.infer<typeof ForumSessionSchema>
