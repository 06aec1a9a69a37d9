import { z } from 'zod'
import { event, tabEvent, tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  ChatMessageSchema,
  DeleteChannelChatMessageSchema,
  PrivateChatStatusEventSchema,
  SendChatMessageSchema,
  SendPrivateChatStatusSchema,
} from './records.ts'

export const chat = {
  'connection.sendPrivateChatStatus': tabRequest(SendPrivateChatStatusSchema, nothing),
  /** Of the conversation with this id. */
  'chat.getMessages': tabRequest(z.string(), z.array(ChatMessageSchema), { withoutTab: [] }),
  'chat.send': tabRequest(SendChatMessageSchema, ChatMessageSchema),
  /** Only here: the server keeps its messages. */
  'chat.clear': tabRequest(z.string(), nothing),
  'chat.deleteMessage': tabRequest(DeleteChannelChatMessageSchema, nothing),

  'connection.privateChatStatusChanged': tabEvent(PrivateChatStatusEventSchema),
  /** The message names its tab itself. */
  'chat.messageAdded': event(ChatMessageSchema),
  'chat.messageDeleted': tabEvent(ChatMessageSchema.pick({ id: true })),
}
