import { type ChatTabId, isPrivateChat, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage, DeleteChannelChatMessage, SendChatMessage } from '@brondal/shared/records/chat.ts'
import type { EventLogLevel } from '@brondal/shared/records/tree-info.ts'
import type { Broadcast } from '../connections/core.ts'
import type { ConnectionService } from '../connections/operations.ts'
import { errorMessage } from '../protocol/errors.ts'
import type { TeamSpeakConnectionService } from '../session/operations.ts'

/** What was said in one tab. A tab that goes to another server begins anew. */
type TabChat = {
  serverId: string | undefined
  conversations: Map<ChatTabId, ChatMessage[]>
  /** What the server itself has kept of a conversation is asked for once. */
  histories: Map<ChatTabId, Promise<void>>
}

/** The chat lines of every server tab, for as long as the tab is open. */
export class ChatService {
  readonly #connections: ConnectionService
  readonly #broadcast: Broadcast
  /** By connection id. Without a tab, lines are kept under an empty one. */
  readonly #chats = new Map<string, TabChat>()

  constructor(connections: ConnectionService, broadcast: Broadcast) {
    this.#connections = connections
    this.#broadcast = broadcast
    connections.onIncomingChat((message) =>
      // Lines are deleted by the time at which the server has them.
      this.appendMessage({ ...message, id: newId('msg'), timestamp: message.timestamp || Date.now() }),
    )
    connections.onSessionConnected((connectionId) => this.#noteServer(connectionId))
    connections.onConnectionRemoved((connectionId) => this.#chats.delete(connectionId))
  }

  async getMessages(requestedId: ChatTabId): Promise<ChatMessage[]> {
    const connectionId = this.#activeId()
    const id = this.#normalize(requestedId, connectionId)
    await this.#loadHistory(connectionId, id)
    const chat = this.#chats.get(connectionId)
    if (!chat) return []
    if (requestedId !== id) takeOver(chat, requestedId, id)
    return linesOf(chat, id).map((line) => ({ ...line }))
  }

  /** The line itself comes back from the server, with the time at which it was said there. */
  async sendMessage({ channelId, text }: SendChatMessage): Promise<ChatMessage> {
    const connectionId = this.#activeId() || undefined
    try {
      await this.#connections.active().sendChatMessage(channelId, text)
    } catch (error) {
      this.appendMessage({
        ...systemLine('msf', `Nachricht fehlgeschlagen: ${errorMessage(error)}`, 'error'),
        channelId,
        connectionId,
      })
      throw error
    }
    const timestamp = Date.now()
    return { id: `msg-${timestamp}`, channelId, timestamp, author: 'Du', text, connectionId }
  }

  clearMessages(conversationId: ChatTabId): void {
    const chat = this.#chats.get(this.#activeId())
    if (chat) replaceLines(chat, conversationId, [])
  }

  async deleteChannelMessage({ channelId, timestamp, password }: DeleteChannelChatMessage): Promise<void> {
    const connectionId = this.#activeId()
    await this.#connections.active().deleteChannelChatMessage(channelId, timestamp, password)
    const chat = this.#chats.get(connectionId)
    if (!chat) return
    const lines = linesOf(chat, channelId)
    const deleted = lines.findIndex((line) => line.timestamp === timestamp)
    replaceLines(
      chat,
      channelId,
      lines.filter((_, index) => index !== deleted),
    )
  }

  appendMessage(line: ChatMessage): void {
    const connectionId = line.connectionId ?? this.#activeId()
    const channelId = this.#normalize(line.channelId, connectionId)
    const stored = { ...line, connectionId, channelId }
    linesOf(this.#chatOf(connectionId), channelId).push(stored)
    this.#broadcast('chat.messageAdded', stored)
  }

  /** What happens on a server also stands in its chat. */
  appendServerLog(text: string, connectionId?: string, level: EventLogLevel = 'system'): void {
    this.appendMessage({ ...systemLine('slog', text, level), channelId: SERVER_CHAT_ID, connectionId })
  }

  #activeId(): string {
    return this.#connections.getActiveConnectionId() ?? ''
  }

  #chatOf(connectionId: string): TabChat {
    const chat = this.#chats.get(connectionId) ?? newChat()
    this.#chats.set(connectionId, chat)
    return chat
  }

  #normalize(id: ChatTabId, connectionId: string): ChatTabId {
    const session = this.#connections.trySession(connectionId)
    return session?.normalizePrivateChatChannelId(id) ?? id
  }

  #noteServer(connectionId: string) {
    const serverId = this.#connections.trySession(connectionId)?.getServerInfo()?.uniqueId
    const chat = this.#chatOf(connectionId)
    if (chat.serverId === undefined) chat.serverId = serverId
    // The tab's own log goes on. Channels and client ids mean somebody else on another server.
    else if (chat.serverId !== serverId) {
      this.#chats.set(connectionId, newChat(serverId, linesOf(chat, SERVER_CHAT_ID)))
    }
  }

  async #loadHistory(connectionId: string, id: ChatTabId) {
    const session = this.#connections.trySession(connectionId)
    if (session?.getState() !== 'connected' || isPrivateChat(id)) return
    const chat = this.#chatOf(connectionId)
    const loading = chat.histories.get(id) ?? addHistory(chat, id, connectionId, session)
    chat.histories.set(id, loading)
    await loading
  }
}

/** Puts what the server has kept of a conversation among the lines that came since. */
async function addHistory(
  chat: TabChat,
  channelId: ChatTabId,
  connectionId: string,
  session: TeamSpeakConnectionService,
) {
  const lines = linesOf(chat, channelId)
  const history = await session.fetchChatHistory(channelId)
  // People have taken lines away meanwhile.
  if (chat.conversations.get(channelId) !== lines) return
  const known = new Set(lines.map(contentOf))
  const missed = history
    .map((entry, index) => ({
      id: `hist-${channelId}-${entry.timestamp}-${index}`,
      channelId,
      connectionId,
      ...entry,
    }))
    .filter((line) => !known.has(contentOf(line)))
  chat.conversations.set(channelId, inOrder([...missed, ...lines]))
}

const contentOf = ({ timestamp, author, text }: ChatMessage) => [timestamp, author, text].join('|')

function newChat(serverId?: string, serverLines: ChatMessage[] = []): TabChat {
  return { serverId, conversations: new Map([[SERVER_CHAT_ID, serverLines]]), histories: new Map() }
}

function linesOf({ conversations }: TabChat, id: ChatTabId): ChatMessage[] {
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

function systemLine(kind: string, text: string, level: EventLogLevel) {
  return { id: newId(kind), timestamp: Date.now(), author: 'System', text, system: true, level }
}

const newId = (kind: string) => `${kind}-${Date.now()}-${Math.random().toString(36).slice(2, 7)}`
