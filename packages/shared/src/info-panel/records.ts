import { z } from 'zod'
import { ForumBadgeSchema } from '../forum/records.ts'
import { positiveNumber, wholeNumber } from '../messages/fields.ts'

/**
 * 0 none, 1 non-profit gamer, 2 community gamer, 3 authorised host provider, 4 authorised sponsor.
 */
const ServerLicenseIdSchema = z.literal([0, 1, 2, 3, 4])

export const ServerInfoSchema = z.object({
  name: z.string(),
  /** As the connect request named it. */
  address: z.string(),
  /** Only shown, never connected to. */
  serverNickname: z.string().optional(),
  version: z.string(),
  platform: z.string().optional(),
  license: z.string(),
  licenseId: ServerLicenseIdSchema.default(0),
  onlineSince: z.string(),
  currentClients: z.number(),
  maxClients: z.number(),
  channelCount: z.number(),
  bannerUrl: z.string().optional(),
  /** 0 at its own size, 1 stretched to the space, 2 fitted in its proportions. */
  bannerMode: z.literal([0, 1, 2]).default(2),
  bannerLinkUrl: z.string().optional(),
  /** Seconds until the banner is loaded again; 0 for never. */
  bannerInterval: wholeNumber.default(0),
  hostButtonUrl: z.string().optional(),
  hostButtonIconUrl: z.string().optional(),
  hostButtonTooltip: z.string().optional(),
  iconId: wholeNumber.optional(),
  uniqueId: z.string().optional(),
})
export type ServerInfo = z.infer<typeof ServerInfoSchema>

export const ChannelInfoSchema = z.object({
  id: z.string(),
  name: z.string(),
  codec: z.string(),
  properties: z.array(z.string()),
  currentClients: z.number(),
  maxClients: z.union([z.number(), z.literal('unlimited')]),
  moderated: z.boolean(),
  topic: z.string().default(''),
  description: z.string().default(''),
})
export type ChannelInfo = z.infer<typeof ChannelInfoSchema>

export const UserInfoSchema = z.object({
  id: z.string(),
  nickname: z.string(),
  isOwnClient: z.boolean(),
  databaseId: positiveNumber.optional(),
  channelName: z.string(),
  /** Milliseconds; null when unknown. */
  ping: z.number().nullable(),
  description: z.string(),
  country: z.string(),
  version: z.string(),
  platform: z.string().optional(),
  onlineSince: z.string(),
  /** Unix seconds, from which the pages count the online time. */
  lastConnectedAt: wholeNumber.optional(),
  badges: z.array(ForumBadgeSchema),
  serverGroups: z.array(z.string()),
  channelGroup: z.string(),
  forumAccount: z.string().optional(),
  uniqueId: z.string().optional(),
  /** Absent when the client has no avatar. */
  avatarHash: z.string().optional(),
  /** Filled by the pages once they have the image. */
  avatarUrl: z.string().optional(),
  isRecording: z.boolean().optional(),
  talkRequest: z.boolean().optional(),
  talkRequestMessage: z.string().optional(),
})
export type UserInfo = z.infer<typeof UserInfoSchema>
