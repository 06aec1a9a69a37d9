import {
  type ChatTabId,
  normalizePrivateChatChannelId,
  parsePmClid,
  parsePmUid,
  SERVER_CHAT_ID,
} from '@brondal/shared/chat/conversation-id.ts'
import type { PrivateChatStatusEvent } from '@brondal/shared/records/chat.ts'
import { buildCommand } from '../../protocol/command-text.ts'
import { clientPokeCommand, sendTextMessageCommand } from '../../protocol/commands.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, parseTreeBigInt } from '../../protocol/values.ts'
import type { SessionCore } from '../../session/core.ts'

/** A line that the server has kept. `timestamp` is the server's time in milliseconds. */
export type ChatHistoryEntry = { timestamp: number; author: string; text: string }

export type ChatOperations = {
  /** Ends once the message is on its way. What the server says to it goes to the event log. */
  sendChatMessage(conversationId: ChatTabId, text: string): Promise<void>
  deleteChannelChatMessage(conversationId: ChatTabId, timestamp: number, password?: string): Promise<void>
  /** Oldest first. Empty where the server has none for us. */
  fetchChatHistory(conversationId: ChatTabId, limit?: number): Promise<ChatHistoryEntry[]>
  /** The lasting name of a private conversation, as far as the partner is known. */
  normalizePrivateChatChannelId(conversationId: ChatTabId): ChatTabId
  sendPrivateChatStatus(conversationId: ChatTabId, status: PrivateChatStatusEvent['status']): Promise<void>
  capturePrivateChatStatus(status: PrivateChatStatusEvent['status'], row: NotifyRow): void
  pokeClient(clientId: number, message: string): Promise<void>
}

export function createChat({ model, broadcast, service }: SessionCore): ChatOperations {
  function partnerOf(conversationId: ChatTabId): number | undefined {
    const uid = parsePmUid(conversationId)
    const online = uid && model.clientMap.values().find((client) => client.uid === uid)
    return parsePmClid(conversationId) ?? (online ? online.id : undefined)
  }

  return {
    async sendChatMessage(conversationId, text) {
      const client = service.requireConnectedClient()
      if (conversationId === SERVER_CHAT_ID) return sendTextMessageCommand(client, 3, 0, text)
      const channelId = parseTreeBigInt(conversationId, 'ch-')
      if (channelId !== undefined) return sendTextMessageCommand(client, 2, channelId, text)
      const partnerId = partnerOf(conversationId)
      if (partnerId !== undefined) return sendTextMessageCommand(client, 1, partnerId, text)
      throw new Error(
        parsePmUid(conversationId) ? 'Privatchat-Partner ist nicht online' : 'Ungültiges Chat-Ziel',
      )
    },

    async deleteChannelChatMessage(conversationId, timestamp, password = '') {
      const client = service.requireConnectedClient()
      const cid = parseTreeBigInt(conversationId, 'ch-')
      if (cid === undefined || !Number.isSafeInteger(timestamp) || timestamp < 0) {
        throw new Error('Ungültige Kanalnachricht')
      }
      // The server deletes the newest line of the span: a wide one would hit another line once ours is gone.
      const begin = String(Math.max(0, timestamp - 1))
      const span = { timestamp_begin: begin, timestamp_end: String(timestamp), limit: '1' }
      const values = { cid: String(cid), cpw: password, ...span }
      await client.execCommand(buildCommand('conversationmessagedelete', values))
    },

    async fetchChatHistory(conversationId, limit = 80) {
      const cid = conversationId === SERVER_CHAT_ID ? 0n : parseTreeBigInt(conversationId, 'ch-')
      if (cid === undefined) return []
      const count = Math.min(100, Math.max(1, Math.trunc(limit)))
      const command = `conversationhistory cid=${cid} message_count=${count}`
      try {
        const rows = await service.withSuppressedCommandErrors(() =>
          service.execCommandCollectingNotifies(command, ['notifyconversationhistory'], 15_000),
        )
        return rows
          .map(readHistoryEntry)
          .filter(({ text }) => text !== '')
          .sort((a, b) => a.timestamp - b.timestamp)
      } catch {
        return []
      }
    },

    normalizePrivateChatChannelId: (conversationId) =>
      normalizePrivateChatChannelId(conversationId, (clientId) => model.clientMap.get(clientId)?.uid),

    async sendPrivateChatStatus(conversationId, status) {
      const partnerId = partnerOf(conversationId)
      if (!model.client || model.state !== 'connected' || partnerId === undefined) return
      await model.client.execCommand(`clientchat${status} clid=${partnerId}`)
    },

    capturePrivateChatStatus(status, row) {
      const clientId = parseInteger(row.clid, 0)
      if (clientId <= 0 || clientId === service.ownClientId()) return
      const client = model.clientMap.get(clientId)
      broadcast('connection.privateChatStatusChanged', {
        clientId,
        uniqueId: (row.cluid || client?.uid || '').trim(),
        nickname: client?.nickname.trim() || row.clname?.trim() || 'Unbekannt',
        status,
      })
    },

    async pokeClient(clientId, message) {
      const client = service.requireConnectedClient()
      if (!Number.isInteger(clientId) || clientId <= 0) throw new Error('Ungültiger Client')
      await clientPokeCommand(client, clientId, message)
      const text = message.trim()
      service.pushConnectionLog(
        `Sie haben ${service.resolveClientLogName(clientId)} angestupst${text && `: ${text}`}`,
      )
    },
  }
}

function readHistoryEntry(row: NotifyRow): ChatHistoryEntry {
  return {
    timestamp: Math.max(0, parseInteger(row.timestamp, 0)) || Date.now(),
    author: row.sender_name ?? row.invokername ?? 'Unbekannt',
    text: row.msg ?? row.message ?? '',
  }
}
