import type { ChatTabId } from '@brondal/shared/chat/conversation-id.ts'
import { errorKey } from '@brondal/shared/errors/error-text.ts'
import type { ActiveTabStore } from '../store/active-tab.ts'
import type { GetClientState, SetClientState } from '../store/subject.ts'

/** What people have begun to write. The server has an id as soon as it has told one. */
type Draft = { text: string; serverId?: string }

/** What people write, and where. */
export type ChatWriting = {
  /** By server tab and conversation. On a server that people have left, by the server and conversation. */
  chatDrafts: Record<string, Draft>
  /** How often they opened a conversation in order to write there. */
  writingAsked: number

  /** `serverId` is that of the shown server unless it is given, or the text was begun elsewhere. */
  keepChatDraft(place: string, text: string, serverId?: string): void
  /** Answers whether the line is done with. Otherwise people want it back. */
  sendChat(text: string): Promise<boolean>
  /** The keyboard goes to the message field. */
  askToWrite(): void
  /** Shows a conversation, ready to write there. */
  writeInChat(tabId: ChatTabId, label?: string): Promise<void>
  /** The same on any server tab, as long as that is open. */
  writeInChatOf(connectionId: string | null, tabId: ChatTabId, label?: string): Promise<void>
}

export function createWriting(set: SetClientState, get: GetClientState): ChatWriting {
  return {
    chatDrafts: {},
    writingAsked: 0,

    keepChatDraft: (place, text, serverId) =>
      set((state) => {
        const { [place]: before, ...others } = state.chatDrafts
        const draft = { text, serverId: serverId ?? (before ? before.serverId : writtenOn(state)) }
        return { chatDrafts: text ? { ...others, [place]: draft } : others }
      }),

    async sendChat(text) {
      const tabId = get().activeChatChannelId
      if (!tabId || !text.trim()) return false
      const { ask, isShown } = get().shownTab()
      try {
        // The line comes back from the server as an event.
        await ask('chat.send', { channelId: tabId, text })
        return true
      } catch (error) {
        // Why it failed now stands in the conversation.
        if (isShown() && get().activeChatChannelId === tabId) await get().activateChat(tabId)
        // Behind a password in the field, people would go on writing.
        return errorKey(error) === 'chat.password'
      }
    },

    askToWrite: () => set(({ writingAsked }) => ({ writingAsked: writingAsked + 1 })),

    async writeInChat(tabId, label) {
      const opened = get().openChat(tabId, label)
      // What people type while its messages load belongs there already.
      get().askToWrite()
      await opened
    },

    async writeInChatOf(connectionId, tabId, label) {
      if (!get().connections.some(({ id }) => id === connectionId)) return
      await get().setActiveConnection(connectionId!)
      await get().writeInChat(tabId, label)
    },
  }
}

/** The server that people write on. On the way to another one, nobody knows its id yet. */
export const writtenOn = ({ connectionState, serverInfo }: ActiveTabStore): string | undefined =>
  connectionState === 'connecting' ? undefined : serverInfo?.uniqueId

/** Whether people have begun to write in a conversation of that server tab. */
export const isBegunIn =
  (connectionId: string | null, { chatDrafts }: Pick<ChatWriting, 'chatDrafts'>) =>
  (id: ChatTabId) =>
    Object.hasOwn(chatDrafts, `${connectionId} ${id}`)

/** What was begun in a tab that is closed by now waits for people to come back to its server. */
export function leaveDrafts(openConnections: string[], drafts: ChatWriting['chatDrafts']) {
  const isOpen = (place: string) => openConnections.some((id) => place.startsWith(`${id} `))
  return Object.fromEntries(
    Object.entries(drafts).flatMap(([place, draft]) => {
      if (isOpen(place)) return [[place, draft]]
      return draft.serverId ? [[draft.serverId + place.slice(place.indexOf(' ')), draft]] : []
    }),
  )
}

/**
 * A tab is on a server now, or on the way to one. What people left there is back, but what they have begun meanwhile
 * counts. What they began in the tab on another server waits for that one.
 */
export function takeUpDrafts(
  connectionId: string,
  serverId: string | undefined,
  drafts: ChatWriting['chatDrafts'],
) {
  const back: typeof drafts = {}
  const others: typeof drafts = {}
  for (const [place, draft] of Object.entries(drafts)) {
    const conversation = place.slice(place.indexOf(' '))
    const begunOn = draft.serverId ?? serverId
    if (place === serverId + conversation) back[connectionId + conversation] = draft
    else if (place !== connectionId + conversation) others[place] = draft
    else if (begunOn === serverId) others[place] = { ...draft, serverId }
    else others[begunOn + conversation] = draft
  }
  return { ...back, ...others }
}
