/*
 * Turns each text message row into one incoming text for the service. The target mode picks the
 * conversation, and for private messages it also matters whether we wrote them ourselves. A row
 * for which no conversation is found is dropped without a word. The client map of the model
 * supplies unique ids that the row lacks.
 */
import {
  type ChatTabId,
  pmChannelIdFromClid,
  pmChannelIdFromUid,
  SERVER_CHAT_ID,
} from '@brondal/shared/chat/conversation-id.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import { parseBigIntId, parseInteger } from '../protocol/values.ts'
import type { SessionCore } from './core.ts'
import type { TextMessageOperations } from './operations.ts'

/** Hands every message that the server delivers to its conversation. */
export function createTextMessages({ model, service }: SessionCore): TextMessageOperations {
  // An unknown client gives an empty text, which lets the callers fall through to their next
  // source.
  const uidOf = (clientId: number) => model.clientMap.get(clientId)?.uid.trim() ?? ''

  /** The server delivers our own messages too: those belong to whoever they went to. */
  function privateConversation(row: NotifyRow, isOwn: boolean): ChatTabId | undefined {
    const [invokerId, targetId] = [parseInteger(row.invokerid, 0), parseInteger(row.target, 0)]
    // A message to ourselves has no partner, so it ends here. The same goes for an own row in
    // which both ids are missing, as both then read 0.
    if (isOwn && targetId === invokerId) return undefined
    const partnerId = isOwn ? targetId : invokerId
    // The row names the unique id of the writer alone. For an own message that would be ours and
    // open a conversation with ourselves, so it stands in for the partner's on foreign messages
    // only.
    const uid = uidOf(partnerId) || (isOwn ? '' : (row.invokeruid ?? '').trim())
    return uid ? pmChannelIdFromUid(uid) : pmChannelIdFromClid(partnerId > 0 ? partnerId : invokerId)
  }

  function channelConversation({ cid, target }: NotifyRow): ChatTabId {
    // The first id that is not zero wins; without any, the message goes to the server's chat.
    const channelId = parseBigIntId(cid) || parseBigIntId(target) || model.ownChannelId
    return channelId ? `ch-${channelId}` : SERVER_CHAT_ID
  }

  // The mode is compared as text. Any other value ends without a conversation.
  function conversationOf(row: NotifyRow, isOwn: boolean): ChatTabId | undefined {
    switch (row.targetmode) {
      case '1':
        return privateConversation(row, isOwn)
      case '2':
        return channelConversation(row)
      case '3':
        return SERVER_CHAT_ID
    }
  }

  return {
    handleNotifyTextMessage(row) {
      const invokerId = parseInteger(row.invokerid, 0)
      const own = service.isSelfInvoker(row)
      const channelId = conversationOf(row, own)
      if (!channelId) return
      service.emitIncomingText({
        channelId,
        author: row.invokername ?? 'Unbekannt',
        text: row.msg ?? '',
        own,
        targetMode: Number(row.targetmode) as 1 | 2 | 3,
        authorClid: invokerId > 0 ? invokerId : undefined,
        authorUid: row.invokeruid?.trim() || uidOf(invokerId) || undefined,
        // Lines are deleted by the time at which the server has them.
        timestamp: parseInteger(row.timestamp, 0) || undefined,
      })
    },
  }
}
