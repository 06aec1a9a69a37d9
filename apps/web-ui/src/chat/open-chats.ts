import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { type ChatTabId, isPrivateChat, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { collectChannelTabs, findNode } from '../store/walk-tree.ts'

export type ChatUiSnapshot = {
  chatTabs: ChatTabId[]
  chatTabLabels: Record<ChatTabId, string>
  unreadChatTabs: ChatTabId[]
  activeChatChannelId: ChatTabId | null
}

/** Which conversations are open in a server tab. Each tab finds its own again when people come back to it. */
export function snapshotChatUi(state: ChatUiSnapshot): ChatUiSnapshot {
  const { chatTabs, chatTabLabels, unreadChatTabs, activeChatChannelId } = state
  return { chatTabs, chatTabLabels, unreadChatTabs, activeChatChannelId }
}

export function defaultChatUi(serverName?: string): ChatUiSnapshot {
  return {
    chatTabs: [SERVER_CHAT_ID],
    chatTabLabels: serverName ? { [SERVER_CHAT_ID]: serverName } : {},
    unreadChatTabs: [],
    activeChatChannelId: SERVER_CHAT_ID,
  }
}

export function rememberChatUi(
  chats: Record<string, ChatUiSnapshot>,
  connectionId: string | null,
  state: ChatUiSnapshot,
): Record<string, ChatUiSnapshot> {
  return connectionId ? { ...chats, [connectionId]: snapshotChatUi(state) } : chats
}

/** The open conversations without those whose channel is gone. */
export function mergeChatTabsForTree(tree: TreeNode[], chat: ChatUiSnapshot): ChatUiSnapshot {
  const chatTabs = chatTabsForTree(tree, chat.chatTabs)
  const active = chat.activeChatChannelId
  const isOpen = active === null || chatTabs.includes(active)
  return {
    chatTabs,
    chatTabLabels: chat.chatTabLabels,
    unreadChatTabs: chat.unreadChatTabs.filter((id) => chatTabs.includes(id)),
    activeChatChannelId: isOpen
      ? active
      : (chatTabs.find((id) => id === SERVER_CHAT_ID) ?? chatTabs[0] ?? null),
  }
}

export function chatTabsForTree(tree: TreeNode[], chatTabs: string[]): string[] {
  const open = chatTabs.filter(
    (id) => isPrivateChat(id) || id === SERVER_CHAT_ID || findNode(tree, id) !== null,
  )
  return [...new Set([...collectChannelTabs(tree), ...open])]
}
