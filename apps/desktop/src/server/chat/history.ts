import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import {
  type ChatTabId,
  isPrivateChat,
  normalizePrivateChatChannelId,
  SERVER_CHAT_ID,
} from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage, DeleteChannelChatMessage, SendChatMessage } from '@brondal/shared/chat/records.ts'
import type { EventLogEntry } from '@brondal/shared/event-log/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { createAllowance } from '../../protocol/allowance.ts'
import { errorMessage, isCommandTimeoutError } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { keptForConnection, keptForTab } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { waitAtMost } from '../../session/time-limit.ts'
import { type Conversations, createConversations } from './conversations.ts'
import { deleteChannelChatMessage, fetchChatHistory, sendChatMessage } from './messages.ts'
import { putIntoOutbox, takeFromOutbox, unsentLinesOf } from './outbox.ts'
import { readTextMessage } from './text-messages.ts'

const BACK_WITHIN_MS = 30_000

/** What was said in a tab, for as long as it is open. A tab that goes to another server begins anew. */
const chatOf = keptForTab((): { serverId?: string; conversations: Conversations } => ({
  conversations: createConversations(),
}))

/**
 * What the server itself has kept of a conversation is asked for once, and again when others may have written there
 * unheard: while there was no connection, or while people were in another channel.
 */
const historiesOf = keptForConnection(() => new Map<ChatTabId, Promise<void>>())

/** No server lets people write faster. */
const allowanceOf = keptForConnection(() => createAllowance(1_000, 50))

export async function getMessages(session: Session, requestedId: ChatTabId): Promise<ChatMessage[]> {
  const id = normalize(session, requestedId)
  await loadHistory(session, id)
  const { conversations } = chatOf(session)
  if (requestedId !== id) conversations.takeOver(requestedId, id)
  return [...conversations.linesOf(id), ...unsentLinesOf(session, id)].map((line) => ({ ...line }))
}

/** The line itself comes back from the server, with the time at which it was said there. */
export async function sendMessage(
  session: Session,
  { channelId, text }: SendChatMessage,
): Promise<ChatMessage> {
  const { model } = session
  const { client } = model
  const id = normalize(session, channelId)
  const before = chatOf(session).conversations.linesOf(id)
  const takeOut = putIntoOutbox(session, id, text)
  try {
    await sendChatMessage(session, channelId, text)
  } catch (error) {
    // A refusal is an answer. Silence is none: others may have read the line long ago.
    const isRefused = model.client === client && !isCommandTimeoutError(error)
    if (isRefused || !(await isSaidSince(session, before, id, text))) {
      const failure = isRefused
        ? t('chat.messageFailed', { reason: asPartOfLine(errorMessage(error)) })
        : t('chat.messageUncertain')
      appendMessage(session, { ...systemLine('msf', failure, 'error'), channelId })
      throw error
    }
  } finally {
    takeOut()
  }
  const timestamp = Date.now()
  const { connectionId } = session
  return { id: `msg-${timestamp}`, channelId, timestamp, author: t('chat.you'), text, connectionId }
}

/** Whether the line stands in the conversation after all, if the server can tell soon: people want their text back. */
async function isSaidSince(session: Session, before: ChatMessage[], id: ChatTabId, text: string) {
  if (!isPrivateChat(id)) await waitAtMost(BACK_WITHIN_MS, session.service.untilReconnected())
  await loadHistory(session, id)
  const since = chatOf(session).conversations.linesOf(id)
  return since.some((line) => line.own && line.text === text && !before.includes(line))
}

/** What people take away does not come back with the server's history. */
export async function clearMessages(session: Session, conversationId: ChatTabId): Promise<void> {
  await historiesOf(session).get(conversationId)
  chatOf(session).conversations.clear(conversationId)
}

export async function deleteChannelMessage(
  session: Session,
  { channelId, timestamp, password }: DeleteChannelChatMessage,
): Promise<void> {
  await deleteChannelChatMessage(session, channelId, timestamp, password)
  await removeMessage(session, channelId, timestamp)
}

/** What somebody deletes is gone for everybody. */
export async function receiveDeletion(session: Session, { cid, timestamp }: NotifyRow): Promise<void> {
  await removeMessage(session, cid === '0' ? SERVER_CHAT_ID : `ch-${cid}`, Number(timestamp))
}

async function removeMessage(session: Session, channelId: ChatTabId, timestamp: number) {
  // A history that is on its way may still hold the line.
  await historiesOf(session).get(channelId)
  const removed = chatOf(session).conversations.remove(channelId, timestamp)
  if (removed) session.broadcast('chat.messageDeleted', { id: removed.id })
}

function appendMessage(session: Session, line: ChatMessage): void {
  const stored = {
    ...line,
    connectionId: session.connectionId,
    channelId: normalize(session, line.channelId),
  }
  chatOf(session).conversations.add(stored.channelId, [stored])
  session.broadcast('chat.messageAdded', stored)
}

export function receiveTextMessage(session: Session, row: NotifyRow): void {
  const mayWrite = allowanceOf(session)
  const message = mayWrite() && readTextMessage(session, row)
  if (message) appendMessage(session, { ...message, id: takeFromOutbox(session, message) ?? newId('msg') })
}

/** What happens on a server also stands in its chat. */
export function appendServerLog(session: Session, { text, level, kind }: EventLogEntry): void {
  appendMessage(session, { ...systemLine('slog', text, level), kind, channelId: SERVER_CHAT_ID })
}

/** The tab's own log goes on. Channels and client ids mean somebody else on another server. */
export function noteServer(session: Session): void {
  const chat = chatOf(session)
  const serverId = session.model.serverInfo?.uniqueId
  if (chat.serverId !== undefined && chat.serverId !== serverId) {
    const log = chat.conversations.linesOf(SERVER_CHAT_ID)
    chat.conversations = createConversations()
    chat.conversations.add(SERVER_CHAT_ID, log)
  }
  chat.serverId = serverId
}

/** A private conversation has a lasting name as soon as the partner is known. */
const normalize = ({ model }: Session, id: ChatTabId) =>
  normalizePrivateChatChannelId(id, (clientId) => model.clientMap.get(clientId)?.uid)

async function loadHistory(session: Session, id: ChatTabId) {
  if (session.model.state !== 'connected' || isPrivateChat(id)) return
  const histories = historiesOf(session)
  // A refusal is an answer. Silence is none: whoever looks at the chat again asks again.
  const loading = histories.get(id) ?? addHistory(session, id).catch(() => void histories.delete(id))
  histories.set(id, loading)
  await loading
  if (id !== SERVER_CHAT_ID && id !== `ch-${session.model.ownChannelId}`) histories.delete(id)
}

/** From now on, others write unheard in the channel that people have left, as they did in the one where they are now. */
export function noteOwnMove(session: Session, { clid }: NotifyRow): void {
  if (Number(clid) !== session.service.ownClientId()) return
  const histories = historiesOf(session)
  for (const id of histories.keys()) if (id !== SERVER_CHAT_ID) histories.delete(id)
}

async function addHistory(session: Session, channelId: ChatTabId) {
  const { connectionId } = session
  const { conversations } = chatOf(session)
  const history = await fetchChatHistory(session, channelId)
  const lines = history.map((entry, index) => ({
    id: `hist-${channelId}-${entry.timestamp}-${index}`,
    channelId,
    connectionId,
    ...entry,
  }))
  conversations.addHistory(channelId, lines)
}

function systemLine(kind: string, text: string, level: EventLogEntry['level']) {
  return { id: newId(kind), timestamp: Date.now(), author: 'System', text, system: true, level }
}

const newId = (kind: string) => `${kind}-${Date.now()}-${Math.random().toString(36).slice(2, 7)}`
