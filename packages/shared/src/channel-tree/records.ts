import { z } from 'zod'
import { ServerIconReferenceSchema } from '../server-icons/records.ts'

const TreeNodeTypeSchema = z.enum(['server', 'channel', 'user', 'spacer', 'bot'])
export type TreeNodeType = z.infer<typeof TreeNodeTypeSchema>

/** An icon of the server, or the image of a forum badge. */
const TrailingIconSchema = z.union([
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

/** 'server-root', 'ch-' and a channel id, or 'u-' and a client id. */
export const nodeId = z.string()

export const TreeNodeSchema = z.object({
  id: nodeId,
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
