import type { ChatService } from '../../chat/history.ts'
import type { RequestHandlers } from '../../requests/register.ts'

export const chatRequests = (chat: ChatService) =>
  ({
    'chat.getMessages': (conversationId) => chat.getMessages(conversationId),
    'chat.send': (message) => chat.sendMessage(message),
    'chat.clear': (conversationId) => chat.clearMessages(conversationId),
    'chat.deleteMessage': (message) => chat.deleteChannelMessage(message),
  }) satisfies RequestHandlers
