import { type ChatTabId, normalizePrivateChatChannelId } from '@brondal/shared/chat/conversation-id.ts'
import { useClientStore } from '../store/client-store.ts'
import { uidForClientClid } from '../store/walk-tree.ts'

/** What a conversation is called now. Private ones change their id when the partner becomes known. */
export function currentConversationId(id: ChatTabId): ChatTabId {
  const { tree } = useClientStore.getState()
  return normalizePrivateChatChannelId(id, (clientId) => uidForClientClid(tree, clientId))
}

export function isSameConversation(id: ChatTabId, other: ChatTabId): boolean {
  return id === other || currentConversationId(id) === currentConversationId(other)
}
