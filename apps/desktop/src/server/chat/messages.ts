import { type ChatTabId, parsePmUid, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { MOST_MESSAGE_CHARACTERS } from '@brondal/shared/chat/limits.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { sendTextMessageCommand } from '../../protocol/commands.ts'
import { isCommandTimeoutError, isEmptyOrPartialListError } from '../../protocol/errors.ts'
import { isPassword } from '../../protocol/given-passwords.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseTime, parseTreeBigInt } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { ownMove } from '../channels/client-move.ts'
import { partnerOf } from './partner.ts'

/** Ends once the server has taken the message. */
export async function sendChatMessage(
  session: Session,
  conversationId: ChatTabId,
  text: string,
): Promise<void> {
  const { model, service } = session
  const client = service.requireConnectedClient()
  const { length } = text
  if (length > MOST_MESSAGE_CHARACTERS) {
    throw new Failure('chat.tooLong', { length, most: MOST_MESSAGE_CHARACTERS })
  }
  if (isPassword(text)) throw new Failure('chat.password')
  if (conversationId === SERVER_CHAT_ID) return sendTextMessageCommand(client, 3, 0, text)
  const channelId = parseTreeBigInt(conversationId, 'ch-')
  if (channelId !== undefined) {
    // Whoever enters a channel writes there at once.
    const moving = ownMove(session)
    if (moving) await moving
    // Some servers would send it to the channel where people are now, and the others to one whose answers never arrive.
    const { ownChannelId } = model
    if (ownChannelId && ownChannelId !== channelId) throw new Failure('chat.elsewhere')
    return sendTextMessageCommand(client, 2, channelId, text)
  }
  const partnerId = partnerOf(model, conversationId)
  if (partnerId !== undefined) return sendTextMessageCommand(client, 1, partnerId, text)
  throw new Failure(parsePmUid(conversationId) ? 'chat.partnerOffline' : 'chat.invalidTarget')
}

export async function deleteChannelChatMessage(
  { service }: Session,
  conversationId: ChatTabId,
  timestamp: number,
  password = '',
): Promise<void> {
  const client = service.requireConnectedClient()
  const cid = parseTreeBigInt(conversationId, 'ch-')
  if (cid === undefined || !Number.isSafeInteger(timestamp) || timestamp < 0) {
    throw new Failure('chat.invalidLine')
  }
  // The server deletes the newest line of the span: any other moment would hit a neighbour once ours is gone.
  const span = { timestamp_begin: timestamp, timestamp_end: timestamp, limit: 1 }
  try {
    await client.execCommand('conversationmessagedelete', { cid, cpw: password, ...span })
  } catch (error) {
    // It is gone already.
    if (!isEmptyOrPartialListError(error)) throw error
  }
}

/** A line that the server has kept. `timestamp` is the server's time in milliseconds. */
type ChatHistoryEntry = Pick<ChatMessage, 'timestamp' | 'author' | 'text' | 'own' | 'authorUid'>

/** Oldest first. Empty where the server has none for us. Fails when it does not answer. */
export async function fetchChatHistory(
  { model, service }: Session,
  conversationId: ChatTabId,
  limit = 80,
): Promise<ChatHistoryEntry[]> {
  const cid = conversationId === SERVER_CHAT_ID ? 0n : parseTreeBigInt(conversationId, 'ch-')
  if (cid === undefined) return []
  const message_count = Math.min(100, Math.max(1, Math.trunc(limit)))
  try {
    const rows = await service.withSuppressedCommandErrors(() =>
      service.execCommandCollectingNotifies(
        'conversationhistory',
        { cid, message_count },
        { notifications: ['notifyconversationhistory'], timeoutMs: 15_000 },
      ),
    )
    const ownUid = model.clientMap.get(service.ownClientId())?.uid
    return rows
      .map((row) => readHistoryEntry(row, ownUid))
      .filter(({ text }) => text !== '')
      .sort((a, b) => a.timestamp - b.timestamp)
  } catch (error) {
    if (isCommandTimeoutError(error)) throw error
    return []
  }
}

function readHistoryEntry(row: NotifyRow, ownUid?: string): ChatHistoryEntry {
  const authorUid = row.sender_unique_id?.trim() || undefined
  return {
    timestamp: parseTime(row.timestamp) || Date.now(),
    author: row.sender_name ?? row.invokername ?? t('info.unknown'),
    text: (row.msg ?? row.message ?? '').slice(0, MOST_MESSAGE_CHARACTERS),
    ...(authorUid && { authorUid, own: authorUid === ownUid }),
  }
}
