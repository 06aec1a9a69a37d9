import { z } from 'zod'
import { PRODUCT } from '../product.ts'
import { filledText, positiveNumber, textOfLength, wholeNumber } from './fields.ts'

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

export const ServerNicknameUpdateSchema = ServerNicknameCreateSchema.extend({ id: positiveNumber })
export type ServerNicknameUpdate = z.infer<typeof ServerNicknameUpdateSchema>

export const ServerNicknameDeleteSchema = z.object({ id: positiveNumber })
export type ServerNicknameDelete = z.infer<typeof ServerNicknameDeleteSchema>

/** Also the form of each entry of the bookmark file and of exported bookmarks. */
export const BookmarkSchema = z.object({
  id: z.string(),
  label: filledText,
  /** A server address or a server nickname. */
  address: filledText,
  nickname: filledText.default(`${PRODUCT.brand} User`),
  password: z.string().optional(),
  defaultChannel: z.string().optional(),
  channelPassword: z.string().optional(),
  /** A stored identity, or 'forum-' and the forum user id. */
  identityId: z.string().optional(),
  useForumIdentity: z.boolean().optional(),
  connectOnStartup: z.boolean().optional(),
  lastUsed: z.number().optional(),
})
export type Bookmark = z.infer<typeof BookmarkSchema>

/** A bookmark without an id is new. */
export const SaveBookmarkSchema = BookmarkSchema.omit({ lastUsed: true }).extend({
  id: z.string().optional(),
})
export type SaveBookmark = z.infer<typeof SaveBookmarkSchema>

export const WeblistServerSchema = z.object({
  name: z.string(),
  ip: z.string(),
  port: positiveNumber,
  clients_online: wholeNumber,
  max_clients: wholeNumber,
  has_password: z.boolean(),
  can_create_channels: z.boolean(),
  age_seconds: z.number().min(0).optional(),
})
export type WeblistServer = z.infer<typeof WeblistServerSchema>

/** What a server tells the public list about itself. Where it is, the list sees by itself. */
export const ServerReportSchema = WeblistServerSchema.omit({ ip: true, age_seconds: true }).extend({
  name: textOfLength(1, 128, z.string().trim()),
  port: positiveNumber.max(65_535),
})
export type ServerReport = z.infer<typeof ServerReportSchema>

/** The answer of the public server list, checked when it arrives. */
export const WeblistServersResponseSchema = z.object({
  ok: z.boolean(),
  generated_at: z.number().optional(),
  count: wholeNumber.optional(),
  servers: z.array(WeblistServerSchema),
})
export type WeblistServersResponse = z.infer<typeof WeblistServersResponseSchema>
