import { z } from 'zod'
import { EventKindSchema, EventLogLevelSchema } from '../event-log/records.ts'
import { filledText, positiveNumber, wholeNumber } from '../messages/fields.ts'

// A conversation's `channelId` is 'server-root', 'ch-' and a channel id, or for a private one 'pm-' and
// the partner's client id or 'pm-uid-' and the partner's encoded unique id.

export const ChatMessageSchema = z.object({
  id: z.string(),
  channelId: z.string(),
  /** Milliseconds since 1970. */
  timestamp: z.number(),
  author: z.string(),
  text: z.string(),
  /** A line of the program itself. */
  system: z.boolean().optional(),
  /** The server's echo of what we sent. */
  own: z.boolean().optional(),
  /** Ours, and still on its way to the server. The line that comes back has the same id. */
  isUnsent: z.boolean().optional(),
  /** 1 private, 2 channel, 3 server. */
  targetMode: z.literal([1, 2, 3]).optional(),
  level: EventLogLevelSchema.optional(),
  /** What a line of the program tells of. */
  kind: EventKindSchema.optional(),
  connectionId: z.string().optional(),
  authorClid: positiveNumber.optional(),
  authorUid: z.string().optional(),
  /** Set by the pages when the text holds one of the person's highlight words. */
  highlighted: z.boolean().optional(),
})
export type ChatMessage = z.infer<typeof ChatMessageSchema>

export const SendChatMessageSchema = z.object({ channelId: z.string(), text: filledText })
export type SendChatMessage = z.infer<typeof SendChatMessageSchema>

export const DeleteChannelChatMessageSchema = z.object({
  channelId: z.string().regex(/^ch-\d+$/),
  timestamp: wholeNumber,
  password: z.string().optional(),
})
export type DeleteChannelChatMessage = z.infer<typeof DeleteChannelChatMessageSchema>

const privateChatStatus = z.enum(['composing', 'closed'])

export const SendPrivateChatStatusSchema = z.object({
  channelId: z.string().startsWith('pm-'),
  status: privateChatStatus,
})

export const PrivateChatStatusEventSchema = z.object({
  clientId: positiveNumber,
  uniqueId: z.string().default(''),
  nickname: z.string().default(''),
  status: privateChatStatus,
})
export type PrivateChatStatusEvent = z.infer<typeof PrivateChatStatusEventSchema>
