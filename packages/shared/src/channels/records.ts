import { z } from 'zod'
import { channelTreeId } from '../messages/fields.ts'

export const MoveChannelsRequestSchema = z.object({
  /** In the order in which they are to stand. */
  channelIds: z.array(channelTreeId).min(1),
  targetChannelId: channelTreeId,
  mode: z.enum(['before', 'after', 'child']),
})
export type MoveChannelsRequest = z.infer<typeof MoveChannelsRequestSchema>

export const ChannelSubscribeRequestSchema = z.object({
  channelId: channelTreeId,
  subscribe: z.boolean(),
})
export type ChannelSubscribeRequest = z.infer<typeof ChannelSubscribeRequestSchema>

export const SubscribeAllChannelsRequestSchema = z.object({ subscribe: z.boolean() })

export const JoinChannelRequestSchema = z.object({
  channelId: channelTreeId,
  password: z.string().optional(),
})
