import type { ChatTabId } from '@brondal/shared/chat/conversation-id.ts'
import type { GetClientState, SetClientState } from '../store/subject.ts'

/** What people write, and where. */
export type ChatWriting = {
  /** What they have begun, by server tab and conversation. */
  chatDrafts: Record<string, string>
  /** How often they opened a conversation in order to write there. */
  writingAsked: number

  keepChatDraft(place: string, text: string): void
  /** Answers whether the line has gone out. */
  sendChat(text: string): Promise<boolean>
  /** Shows a conversation, ready to write there. */
  writeInChat(tabId: ChatTabId, label?: string): Promise<void>
  /** The same on any server tab, as long as that is open. */
  writeInChatOf(connectionId: string | null, tabId: ChatTabId, label?: string): Promise<void>
}

export function createWriting(set: SetClientState, get: GetClientState): ChatWriting {
  return {
    chatDrafts: {},
    writingAsked: 0,

    keepChatDraft: (place, text) =>
      set(({ chatDrafts }) => {
        const { [place]: _, ...others } = chatDrafts
        return { chatDrafts: text ? { ...others, [place]: text } : others }
      }),

    async sendChat(text) {
      const tabId = get().activeChatChannelId
      if (!tabId || !text.trim()) return false
      const { ask, isShown } = get().shownTab()
      try {
        // The line comes back from the server as an event.
        await ask('chat.send', { channelId: tabId, text })
        return true
      } catch {
        // Why it failed now stands in the conversation.
        if (isShown() && get().activeChatChannelId === tabId) await get().activateChat(tabId)
        return false
      }
    },

    async writeInChat(tabId, label) {
      const opened = get().openChat(tabId, label)
      // What people type while its messages load belongs there already.
      set(({ writingAsked }) => ({ writingAsked: writingAsked + 1 }))
      await opened
    },

    async writeInChatOf(connectionId, tabId, label) {
      if (!get().connections.some(({ id }) => id === connectionId)) return
      await get().setActiveConnection(connectionId!)
      await get().writeInChat(tabId, label)
    },
  }
}

/** Whether people have begun to write in a conversation of that server tab. */
export const isBegunIn =
  (connectionId: string | null, { chatDrafts }: Pick<ChatWriting, 'chatDrafts'>) =>
  (id: ChatTabId) =>
    Object.hasOwn(chatDrafts, `${connectionId} ${id}`)

/** Without what was begun in tabs that are closed by now. */
export function draftsOf(openConnections: string[], drafts: ChatWriting['chatDrafts']) {
  const isOpen = (place: string) => openConnections.some((id) => place.startsWith(`${id} `))
  return Object.fromEntries(Object.entries(drafts).filter(([place]) => isOpen(place)))
}
