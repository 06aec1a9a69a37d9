import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { type ChatTabId, isPrivateChat, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { chatTabLabelFromTree, collectChannelTabs, findNode } from '../store/walk-tree.ts'

export type ChatUiSnapshot = {
  chatTabs: ChatTabId[]
  chatTabLabels: Record<ChatTabId, string>
  unreadChatTabs: ChatTabId[]
  activeChatChannelId: ChatTabId | null
}

/** Nobody finds their way among more, and others decide who writes. */
export const MOST_OPEN_CHATS = 100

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

/**
 * The open conversations with one more. Of too many, the oldest goes in which nothing is unread or begun. Null when there
 * is none: those stay, and nobody else gets in.
 */
export function withChat<Chat extends ChatUiSnapshot>(
  chat: Chat,
  id: ChatTabId,
  isBegun: (id: ChatTabId) => boolean,
): Chat | null {
  const { chatTabs, chatTabLabels } = chat
  if (chatTabs.includes(id)) return chat
  if (chatTabs.length < MOST_OPEN_CHATS) return { ...chat, chatTabs: [...chatTabs, id] }
  const idle = findIdleChat(chat, isBegun)
  if (!idle) return null
  const { [idle]: _, ...labels } = chatTabLabels
  return { ...chat, chatTabs: [...chatTabs.filter((open) => open !== idle), id], chatTabLabels: labels }
}

/** Whether nobody else gets in. */
export const isFullOfChats = (chat: ChatUiSnapshot, isBegun: (id: ChatTabId) => boolean): boolean =>
  chat.chatTabs.length >= MOST_OPEN_CHATS && !findIdleChat(chat, isBegun)

function findIdleChat(
  { chatTabs, unreadChatTabs, activeChatChannelId }: ChatUiSnapshot,
  isBegun: (id: ChatTabId) => boolean,
): ChatTabId | undefined {
  const needed = new Set([SERVER_CHAT_ID, activeChatChannelId, ...unreadChatTabs])
  return chatTabs.find((id) => !needed.has(id) && !isBegun(id))
}

/** The open conversations without those whose channel is gone. People still see what they have begun there. */
export function mergeChatTabsForTree(
  tree: TreeNode[],
  chat: ChatUiSnapshot,
  isBegun: (id: ChatTabId) => boolean,
): ChatUiSnapshot {
  const chatTabs = chatTabsForTree(tree, chat.chatTabs)
  const active = chat.activeChatChannelId
  const isOpen = active === null || chatTabs.includes(active) || isBegun(active)
  return {
    chatTabs,
    chatTabLabels: chatLabelsForTree(tree, chatTabs, chat.chatTabLabels),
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

/** What the open conversations are called now. Whoever has left keeps the name that they had last. */
export function chatLabelsForTree(
  tree: TreeNode[],
  chatTabs: ChatTabId[],
  labels: ChatUiSnapshot['chatTabLabels'],
): ChatUiSnapshot['chatTabLabels'] {
  const renamed = chatTabs.flatMap((id) => {
    const label = chatTabLabelFromTree(tree, id)
    return label && label !== labels[id] ? [[id, label]] : []
  })
  return renamed.length > 0 ? { ...labels, ...Object.fromEntries(renamed) } : labels
}
