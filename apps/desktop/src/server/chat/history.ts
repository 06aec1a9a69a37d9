import {
  type ChatTabId,
  isPrivateChat,
  normalizePrivateChatChannelId,
  SERVER_CHAT_ID,
} from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage, DeleteChannelChatMessage, SendChatMessage } from '@brondal/shared/records/chat.ts'
import type { EventLogEntry } from '@brondal/shared/records/tree-info.ts'
import { t } from '../../i18n/app-locale.ts'
import { errorMessage } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { keptForTab } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { deleteChannelChatMessage, fetchChatHistory, sendChatMessage } from './messages.ts'
import { readTextMessage } from './text-messages.ts'

/** What was said in a tab, for as long as it is open. A tab that goes to another server begins anew. */
type TabChat = {
  serverId?: string
  conversations: Map<ChatTabId, ChatMessage[]>
  /** What the server itself has kept of a conversation is asked for once. */
  histories: Map<ChatTabId, Promise<void>>
}

const chatOf = keptForTab((): TabChat => ({ conversations: new Map(), histories: new Map() }))

export async function getMessages(session: Session, requestedId: ChatTabId): Promise<ChatMessage[]> {
  const id = normalize(session, requestedId)
  await loadHistory(session, id)
  if (requestedId !== id) takeOver(chatOf(session), requestedId, id)
  return linesOf(chatOf(session), id).map((line) => ({ ...line }))
}

/** The line itself comes back from the server, with the time at which it was said there. */
export async function sendMessage(
  session: Session,
  { channelId, text }: SendChatMessage,
): Promise<ChatMessage> {
  try {
    await sendChatMessage(session, channelId, text)
  } catch (error) {
    const failure = t('chat.messageFailed', { reason: errorMessage(error) })
    appendMessage(session, { ...systemLine('msf', failure, 'error'), channelId })
    throw error
  }
  const timestamp = Date.now()
  const { connectionId } = session
  return { id: `msg-${timestamp}`, channelId, timestamp, author: t('chat.you'), text, connectionId }
}

export function clearMessages(session: Session, conversationId: ChatTabId): void {
  replaceLines(chatOf(session), conversationId, [])
}

export async function deleteChannelMessage(
  session: Session,
  { channelId, timestamp, password }: DeleteChannelChatMessage,
): Promise<void> {
  await deleteChannelChatMessage(session, channelId, timestamp, password)
  const chat = chatOf(session)
  const lines = linesOf(chat, channelId)
  const deleted = lines.findIndex((line) => line.timestamp === timestamp)
  replaceLines(
    chat,
    channelId,
    lines.filter((_, index) => index !== deleted),
  )
}

export function appendMessage(session: Session, line: ChatMessage): void {
  const stored = {
    ...line,
    connectionId: session.connectionId,
    channelId: normalize(session, line.channelId),
  }
  linesOf(chatOf(session), stored.channelId).push(stored)
  session.broadcast('chat.messageAdded', stored)
}

export function receiveTextMessage(session: Session, row: NotifyRow): void {
  const message = readTextMessage(session, row)
  if (message) appendMessage(session, { ...message, id: newId('msg') })
}

/** What happens on a server also stands in its chat. */
export function appendServerLog(session: Session, { text, level }: EventLogEntry): void {
  appendMessage(session, { ...systemLine('slog', text, level), channelId: SERVER_CHAT_ID })
}

/** The tab's own log goes on. Channels and client ids mean somebody else on another server. */
export function noteServer(session: Session): void {
  const chat = chatOf(session)
  const serverId = session.model.serverInfo?.uniqueId
  if (chat.serverId !== undefined && chat.serverId !== serverId) {
    chat.conversations = new Map([[SERVER_CHAT_ID, linesOf(chat, SERVER_CHAT_ID)]])
    chat.histories = new Map()
  }
  chat.serverId = serverId
}

/** A private conversation has a lasting name as soon as the partner is known. */
const normalize = ({ model }: Session, id: ChatTabId) =>
  normalizePrivateChatChannelId(id, (clientId) => model.clientMap.get(clientId)?.uid)

async function loadHistory(session: Session, id: ChatTabId) {
  if (session.model.state !== 'connected' || isPrivateChat(id)) return
  const { histories } = chatOf(session)
  const loading = histories.get(id) ?? addHistory(session, id)
  histories.set(id, loading)
  await loading
}

/** Puts what the server has kept of a conversation among the lines that came since. */
async function addHistory(session: Session, channelId: ChatTabId) {
  const { connectionId } = session
  const { conversations } = chatOf(session)
  const lines = linesOf({ conversations }, channelId)
  const history = await fetchChatHistory(session, channelId)
  // People have taken lines away meanwhile.
  if (conversations.get(channelId) !== lines) return
  const known = new Set(lines.map(contentOf))
  const missed = history
    .map((entry, index) => ({
      id: `hist-${channelId}-${entry.timestamp}-${index}`,
      channelId,
      connectionId,
      ...entry,
    }))
    .filter((line) => !known.has(contentOf(line)))
  conversations.set(channelId, inOrder([...missed, ...lines]))
}

const contentOf = ({ timestamp, author, text }: ChatMessage) => [timestamp, author, text].join('|')

function linesOf({ conversations }: Pick<TabChat, 'conversations'>, id: ChatTabId): ChatMessage[] {
  const lines = conversations.get(id) ?? []
  conversations.set(id, lines)
  return lines
}

/** What people take away does not come back with the server's history. */
function replaceLines(chat: TabChat, id: ChatTabId, lines: ChatMessage[]) {
  chat.conversations.set(id, lines)
  chat.histories.set(id, Promise.resolve())
}

/** A private conversation bears the partner's lasting id once that is known. */
function takeOver(chat: TabChat, olderId: ChatTabId, id: ChatTabId) {
  const older = chat.conversations.get(olderId)
  if (!older) return
  chat.conversations.delete(olderId)
  chat.conversations.set(id, inOrder([...older, ...linesOf(chat, id)]))
}

const inOrder = (lines: ChatMessage[]) => lines.toSorted((a, b) => a.timestamp - b.timestamp)

function systemLine(kind: string, text: string, level: EventLogEntry['level']) {
  return { id: newId(kind), timestamp: Date.now(), author: 'System', text, system: true, level }
}

const newId = (kind: string) => `${kind}-${Date.now()}-${Math.random().toString(36).slice(2, 7)}`
