import { z } from 'zod'
import { positiveNumber, textOfLength, wholeNumber } from '../messages/fields.ts'

/** Travels between clients as a plugin command, so it is checked on arrival as well. */
export const WatchTogetherMessageSchema = z.object({
  type: z.enum(['update-status', 'player-closed', 'control']),
  payload: z
    .object({
      videoUrl: textOfLength(0, 2048).optional(),
      /** The host that the sender follows; 0 when the sender hosts. */
      followingId: wholeNumber.optional(),
      followingUniqueId: textOfLength(0, 128).optional(),
      status: z
        .object({ status: z.enum(['playing', 'paused']), time: z.number().min(0).optional() })
        .optional(),
      /** The host lets its followers control the player. */
      guestControl: z.boolean().optional(),
    })
    .default({}),
})
export type WatchTogetherMessage = z.infer<typeof WatchTogetherMessageSchema>

export const WatchTogetherEventSchema = z.object({
  message: WatchTogetherMessageSchema,
  clientId: positiveNumber,
  clientUniqueId: z.string(),
  clientName: z.string(),
  timestamp: z.number(),
})
export type WatchTogetherEvent = z.infer<typeof WatchTogetherEventSchema>

export const YouTubeSearchResultSchema = z.object({
  videoId: z.string(),
  title: z.string(),
  channel: z.string(),
  duration: z.string(),
  views: z.string(),
  published: z.string(),
  /** The address of its picture. */
  thumbnail: z.string(),
})
export type YouTubeSearchResult = z.infer<typeof YouTubeSearchResultSchema>
