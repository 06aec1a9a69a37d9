import { z } from 'zod'
import { positiveNumber, wholeNumber } from './fields.ts'
import { ForumBadgeSchema } from './forum.ts'

export const TreeNodeTypeSchema = z.enum(['server', 'channel', 'user', 'spacer', 'bot'])
export type TreeNodeType = z.infer<typeof TreeNodeTypeSchema>

export const ServerIconReferenceSchema = z.object({
  iconId: positiveNumber,
  serverUniqueId: z.string(),
  /** The group that the icon belongs to. */
  title: z.string().optional(),
})
export type ServerIconReference = z.infer<typeof ServerIconReferenceSchema>

/** An icon of the server, or the image of a forum badge. */
export const TrailingIconSchema = z.union([
  ServerIconReferenceSchema,
  z.object({ url: z.string(), title: z.string() }),
])
export type TrailingIcon = z.infer<typeof TrailingIconSchema>

const treeNodeMeta = z
  .object({
    trailingIcons: z.array(TrailingIconSchema),

    // The server
    remoteIcon: ServerIconReferenceSchema,

    // A channel. Its ids are decimal texts; `parent` is '0' at the top, `order` is '0' for the first.
    cid: z.string(),
    parent: z.string(),
    order: z.string(),
    /** With the spacer tag, as the server holds it. */
    rawName: z.string(),
    displayName: z.string(),
    /** Of a spacer; null for an ordinary channel. */
    alignment: z.enum(['left', 'center', 'right', 'repetitive']).nullable(),

    // A client or music bot
    clid: z.number(),
    uid: z.string(),
    nickname: z.string(),
    serverGroups: z.array(z.string()),
    talkPower: z.number(),
    neededTalkPower: z.number(),
    isSelf: z.boolean(),
    canTalk: z.boolean(),
    talkRequestMessage: z.string(),
    awayMessage: z.string(),
    country: z.string(),
    /** Set by the pages for someone they show without being connected, such as a sender in the chat. */
    offline: z.boolean(),
  })
  .partial()

export const TreeNodeSchema = z.object({
  /** 'server-root', 'ch-' and a channel id, or 'u-' and a client id. */
  id: z.string(),
  type: TreeNodeTypeSchema,
  name: z.string(),
  parentId: z.string().nullable(),
  /** A channel's clients come before its channels. */
  get children() {
    return z.array(TreeNodeSchema).optional()
  },
  icon: z.string().optional(),
  flags: z.array(z.string()).optional(),
  meta: treeNodeMeta.optional(),
})
export type TreeNode = z.infer<typeof TreeNodeSchema>

/**
 * 0 none, 1 non-profit gamer, 2 community gamer, 3 authorised host provider, 4 authorised sponsor.
 */
export const ServerLicenseIdSchema = z.literal([0, 1, 2, 3, 4])
export type ServerLicenseId = z.infer<typeof ServerLicenseIdSchema>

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

export const EventLogLevelSchema = z.enum(['info', 'warn', 'error', 'system'])
export type EventLogLevel = z.infer<typeof EventLogLevelSchema>

/** What a line of the event log is about. People choose for each kind whether they want to be told. */
export const EventKindSchema = z.enum([
  'poke',
  'poke-sent',
  'chat',
  'chat-sent',
  'view-enter',
  'view-enter-channel',
  'moved-kicked',
  'server-message',
  'server-closed',
  'connecting',
  'connected',
  'disconnect',
])
export type EventKind = z.infer<typeof EventKindSchema>

export const EventLogEntrySchema = z.object({
  id: z.string(),
  /** Milliseconds since 1970. */
  timestamp: z.number(),
  text: z.string(),
  level: EventLogLevelSchema,
  kind: EventKindSchema.optional(),
  /** Absent on lines about the program itself. */
  connectionId: z.string().optional(),
})
export type EventLogEntry = z.infer<typeof EventLogEntrySchema>
