/*
 * Turns a notify row for a text message into a chat message without an id, or into undefined when
 * no conversation can be named. The target mode picks the conversation: '1' a private one, '2' a
 * channel, '3' the server. Private conversations are keyed by the partner's unique id where one is
 * known, and by client id otherwise. The session model is only read here, for the names of clients
 * and the own channel.
 */
import {
  type ChatTabId,
  pmChannelIdFromClid,
  pmChannelIdFromUid,
  SERVER_CHAT_ID,
} from '@brondal/shared/chat/conversation-id.ts'
import { MOST_MESSAGE_CHARACTERS } from '@brondal/shared/chat/limits.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, parseTime } from '../../protocol/values.ts'
import type { SessionModel } from '../../session/model/model.ts'
import type { Session } from '../../session/session.ts'

/** A message that the server delivers, with the conversation that it belongs to. Undefined for one without any. */
export function readTextMessage(
  { model, service }: Session,
  row: NotifyRow,
): Omit<ChatMessage, 'id'> | undefined {
  const invokerId = parseInteger(row.invokerid, 0)
  // A row without an invoker parses to 0, and 0 never counts as our own message, whatever the own
  // client id is.
  const own = invokerId > 0 && invokerId === service.ownClientId()
  const channelId = conversationOf(model, row, own)
  if (!channelId) return undefined
  return {
    channelId,
    author: row.invokername ?? t('info.unknown'),
    text: (row.msg ?? '').slice(0, MOST_MESSAGE_CHARACTERS),
    own,
    targetMode: Number(row.targetmode) as 1 | 2 | 3,
    authorClid: invokerId > 0 ? invokerId : undefined,
    authorUid: row.invokeruid?.trim() || uidOf(model, invokerId) || undefined,
    // Lines are deleted by the time at which the server has them.
    timestamp: parseTime(row.timestamp) || Date.now(),
  }
}

function conversationOf(model: SessionModel, row: NotifyRow, isOwn: boolean): ChatTabId | undefined {
  // A target mode other than '1', '2' or '3' falls through to undefined, so readTextMessage drops
  // the row.
  switch (row.targetmode) {
    case '1':
      return privateConversation(model, row, isOwn)
    case '2':
      return channelConversation(model, row)
    case '3':
      return SERVER_CHAT_ID
  }
}

/** The server delivers our own messages too: those belong to whoever they went to. */
function privateConversation(model: SessionModel, row: NotifyRow, isOwn: boolean): ChatTabId | undefined {
  const [invokerId, targetId] = [parseInteger(row.invokerid, 0), parseInteger(row.target, 0)]
  // A message to ourselves has no partner, so it belongs to no conversation.
  if (isOwn && targetId === invokerId) return undefined
  const partnerId = isOwn ? targetId : invokerId
  // For our own message the row's invokeruid is ours and not the partner's, so it must not serve
  // as the fallback.
  const uid = uidOf(model, partnerId) || (isOwn ? '' : (row.invokeruid ?? '').trim())
  return uid ? pmChannelIdFromUid(uid) : pmChannelIdFromClid(partnerId > 0 ? partnerId : invokerId)
}

function channelConversation({ ownChannelId }: SessionModel, { cid, target }: NotifyRow): ChatTabId {
  // An id of zero is falsy, so the search goes on from cid to target and then to the own channel.
  // With none of the three, the message lands in the server chat.
  const channelId = parseBigIntId(cid) || parseBigIntId(target) || ownChannelId
  return channelId ? `ch-${channelId}` : SERVER_CHAT_ID
}

const uidOf = ({ clientMap }: SessionModel, clientId: number) => clientMap.get(clientId)?.uid.trim() ?? ''
