import { z } from 'zod'
import { filledText } from '../messages/fields.ts'
import { PRODUCT } from '../product.ts'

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
  /** Where the channel is, if the program has noted it. */
  serverId: z.string().optional(),
  /** A stored identity, or 'forum-' and the forum user id. */
  identityId: z.string().optional(),
  /** The unique id of that identity, which is the same wherever it is imported. The program notes it. */
  identityUid: z.string().optional(),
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
