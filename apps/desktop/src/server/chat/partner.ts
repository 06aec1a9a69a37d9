import { type ChatTabId, parsePmClid, parsePmUid } from '@brondal/shared/chat/conversation-id.ts'
import type { SessionModel } from '../../session/model/model.ts'

/** The client id that a private conversation leads to at this moment. */
export function partnerOf({ clientMap }: SessionModel, conversationId: ChatTabId): number | undefined {
  const uid = parsePmUid(conversationId)
  const online = uid && clientMap.values().find((client) => client.uid === uid)
  return parsePmClid(conversationId) ?? (online ? online.id : undefined)
}
