import type { ServerSubject } from '../../session/subject.ts'
import {
  appendServerLog,
  clearMessages,
  deleteChannelMessage,
  getMessages,
  noteOwnMove,
  noteServer,
  receiveDeletion,
  receiveTextMessage,
  sendMessage,
} from './history.ts'
import { capturePrivateChatStatus, sendPrivateChatStatus } from './private-status.ts'

export const chat = {
  connected: noteServer,
  lineLogged: appendServerLog,
  commands: {
    notifytextmessage: receiveTextMessage,
    notifyconversationmessagedeleted: receiveDeletion,
    notifyclientmoved: noteOwnMove,
    notifyclientchatcomposing: (session, row) => capturePrivateChatStatus(session, 'composing', row),
    notifyclientchatclosed: (session, row) => capturePrivateChatStatus(session, 'closed', row),
  },
  requests: {
    'chat.getMessages': (conversationId, { session }) => getMessages(session, conversationId),
    'chat.send': (message, { session }) => sendMessage(session, message),
    'chat.clear': (conversationId, { session }) => clearMessages(session, conversationId),
    'chat.deleteMessage': (message, { session }) => deleteChannelMessage(session, message),
    'connection.sendPrivateChatStatus': ({ channelId, status }, { session }) =>
      sendPrivateChatStatus(session, channelId, status),
  },
} satisfies ServerSubject
