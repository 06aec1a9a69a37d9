/*
 * Builds the actions that open, show, close and clear the conversations of the active tab and send
 * into them. Opening ends in `activateChat`, which marks the conversation as shown and read and
 * then loads its messages; closing picks a neighbour and goes the same way. Answers may come after
 * people have moved on, so the code compares the conversation, and where needed the connection,
 * with the state after the wait.
 */
import { isPrivateChat, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { rememberChatUi } from './chat-ui.ts'
import type { ChatActions, ChatTabId, ChatUiSnapshot, GetClientState, SetClientState } from './state.ts'

/** The conversations of the active tab. Only the shown one has its messages here. */
export function createChatTabs(set: SetClientState, get: GetClientState): ChatActions {
  /** Changes the open conversations, also in what is kept of the tab for later. */
  function changeChats(change: (chat: ChatUiSnapshot) => Partial<ChatUiSnapshot>) {
    // The live fields and the kept copy change in one `set`, so neither is seen without the other.
    // The copy is made from the state with the changes laid over it, otherwise it would hold the
    // conversations as they were before.
    set((state) => {
      const changed = change(state)
      const { chatByConnection, activeConnectionId } = state
      return {
        ...changed,
        chatByConnection: rememberChatUi(chatByConnection, activeConnectionId, { ...state, ...changed }),
      }
    })
  }

  function tellPartnerClosed(tabId: ChatTabId) {
    // Only the partner of a private chat is told, and only while connected. A failure is
    // swallowed, since the chat closes here in any case.
    if (!isPrivateChat(tabId) || get().connectionState !== 'connected') return
    brondalInvoke('connection.sendPrivateChatStatus', { channelId: tabId, status: 'closed' }).catch(() => {})
  }

  return {
    async sendChat(text) {
      const tabId = get().activeChatChannelId
      if (!tabId || !text.trim()) return false
      try {
        // The line comes back from the server as an event.
        await brondalInvoke('chat.send', { channelId: tabId, text })
        return true
      } catch {
        // Why it failed now stands in the conversation.
        if (get().activeChatChannelId === tabId) await get().activateChat(tabId)
        return false
      }
    },

    async openChat(tabId, label) {
      set(({ chatTabs, chatTabLabels }) => ({
        chatTabs: chatTabs.includes(tabId) ? chatTabs : [...chatTabs, tabId],
        chatTabLabels: label ? { ...chatTabLabels, [tabId]: label } : chatTabLabels,
      }))
      // The `set` above does not touch the kept copy. This call does, as `changeChats` passes on
      // the whole state, new conversation included.
      await get().activateChat(tabId)
    },

    async writeInChat(tabId, label) {
      // Not awaited yet: `openChat` runs up to the loading of the messages at once, so the
      // conversation is already the shown one when `writingAsked` rises.
      const opened = get().openChat(tabId, label)
      // What people type while its messages load belongs there already.
      set(({ writingAsked }) => ({ writingAsked: writingAsked + 1 }))
      await opened
    },

    async activateChat(tabId) {
      // This has to come before the loading, because `loadChatMessages` drops an answer whose
      // conversation is not the active one.
      changeChats(({ unreadChatTabs }) => ({
        activeChatChannelId: tabId,
        unreadChatTabs: unreadChatTabs.filter((id) => id !== tabId),
      }))
      await loadChatMessages(set, get, tabId)
    },

    closeChat(tabId) {
      if (tabId === SERVER_CHAT_ID) return
      tellPartnerClosed(tabId)
      changeChats(({ chatTabs, unreadChatTabs, activeChatChannelId }) => {
        const others = chatTabs.filter((id) => id !== tabId)
        // With a, b and c open and b shown, closing b shows a. Closing c leaves b shown, and
        // closing the last one gives null.
        return {
          chatTabs: others,
          unreadChatTabs: unreadChatTabs.filter((id) => id !== tabId),
          activeChatChannelId: activeChatChannelId === tabId ? (others[0] ?? null) : activeChatChannelId,
        }
      })
      showActiveChat()
    },

    closeAllChats() {
      get().chatTabs.forEach(tellPartnerClosed)
      changeChats(({ chatTabs }) => {
        const kept = chatTabs.filter((id) => id === SERVER_CHAT_ID)
        return { chatTabs: kept, unreadChatTabs: [], activeChatChannelId: kept[0] ?? null }
      })
      showActiveChat()
    },

    async clearChat(tabId = get().activeChatChannelId ?? undefined) {
      if (!tabId) return
      // Kept from before the wait: the server chat has the same id on different tabs, so the
      // conversation id alone could empty the messages of another server.
      const { activeConnectionId } = get()
      await brondalInvoke('chat.clear', tabId)
      const state = get()
      if (state.activeChatChannelId === tabId && state.activeConnectionId === activeConnectionId)
        set({ chatMessages: [] })
    },
  }

  function showActiveChat() {
    const { activeChatChannelId } = get()
    if (activeChatChannelId)
      get()
        .activateChat(activeChatChannelId)
        .catch(() => {})
    else set({ chatMessages: [] })
  }
}

/** People change conversations faster than they load: only the one that is still shown gets its messages. */
export async function loadChatMessages(
  set: SetClientState,
  get: GetClientState,
  tabId: ChatTabId,
): Promise<void> {
  const { activeConnectionId } = get()
  const chatMessages = await brondalInvoke('chat.getMessages', tabId)
  const state = get()
  if (state.activeChatChannelId === tabId && state.activeConnectionId === activeConnectionId)
    set({ chatMessages })
}
