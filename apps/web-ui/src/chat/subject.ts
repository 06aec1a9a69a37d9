import { type ChatTabId, isPrivateChat, SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { begunBefore } from '../page/begun.ts'
import { isMainWindow } from '../page/window-route.ts'
import { readSetting } from '../settings/settings.ts'
import { LOST } from '../store/active-tab.ts'
import type { ClientStore } from '../store/all-subjects.ts'
import { newcomers } from '../store/client-changes.ts'
import type { GetClientState, SetClientState, Subject } from '../store/subject.ts'
import { findOwnChannelId, isOwnClient } from '../store/walk-tree.ts'
import { createChatEvents, followPartners } from './events.ts'
import { withLocalLines } from './lines.ts'
import {
  type ChatUiSnapshot,
  chatLabelsForTree,
  chatTabsForTree,
  defaultChatUi,
  mergeChatTabsForTree,
  rememberChatUi,
  snapshotChatUi,
  withChat,
} from './open-chats.ts'
import { CHAT_SETTINGS as SETTINGS } from './settings.ts'
import {
  type ChatWriting,
  createWriting,
  isBegunIn,
  leaveDrafts,
  takeUpDrafts,
  writtenOn,
} from './writing.ts'

/** What the partner of a private chat does. It is forgotten a few seconds after `updatedAt`. */
type PrivateChatStatusEntry = {
  nickname: string
  status: 'composing' | 'closed'
  updatedAt: number
}

/** The conversations of the shown tab. Only the one that people read has its messages here. */
type ChatStore = ChatUiSnapshot &
  ChatWriting & {
    chatMessages: ChatMessage[]
    privateChatStatusByChannel: Record<ChatTabId, PrivateChatStatusEntry>
    chatByConnection: Record<string, ChatUiSnapshot>
    /** Whether the newest line of the open conversation is in view. */
    isChatAtEnd: boolean

    activateChat(tabId: ChatTabId): Promise<void>
    closeChat(tabId: ChatTabId): void
    closeAllChats(): void
    clearChat(tabId?: ChatTabId): Promise<void>
    /** Shows a conversation that may not be open yet. */
    openChat(tabId: ChatTabId, label?: string): Promise<void>
    setChatAtEnd(isChatAtEnd: boolean): void
    /** People have seen the newest line of the open conversation. */
    markChatRead(): void
  }

const NO_CHATS = {
  chatTabs: [],
  chatTabLabels: {},
  unreadChatTabs: [],
  chatMessages: [],
  activeChatChannelId: null,
}

export const chat: Subject<ChatStore, object, typeof SETTINGS> = {
  settings: SETTINGS,
  settingsPages: {
    chat: {
      section: 'general',
      place: 50,
      icon: 'client-change_nickname',
      load: async () => (await import('./ChatSettings.tsx')).ChatSettings,
    },
  },

  store: createChats,
  eventsOfAllTabs: createChatEvents,

  tabChosen(before, connectionId) {
    const chats = rememberChatUi(before.chatByConnection, before.activeConnectionId, before)
    const open = before.connections.map(({ id }) => id).concat(connectionId ?? [])
    const chatByConnection = Object.fromEntries(Object.entries(chats).filter(([id]) => open.includes(id)))
    const chatDrafts = leaveDrafts(open, before.chatDrafts)
    const common = { ...NO_CHATS, chatDrafts, privateChatStatusByChannel: {} }
    if (!connectionId) return { ...common, chatByConnection: {} }
    return { ...common, ...(chatByConnection[connectionId] ?? defaultChatUi()), chatByConnection }
  },
  tabRead(state) {
    const { tree, serverInfo, activeConnectionId, chatByConnection } = state
    const chat = mergeChatTabsForTree(tree, state, isBegunIn(activeConnectionId, state))
    if (serverInfo) chat.chatTabLabels = { ...chat.chatTabLabels, [SERVER_CHAT_ID]: serverInfo.name }
    return {
      ...chat,
      ...draftsHere(state),
      chatByConnection: rememberChatUi(chatByConnection, activeConnectionId, chat),
    }
  },

  tabShown: (_, get) => {
    const { activeChatChannelId } = get()
    return activeChatChannelId ? loadChatMessages(get, activeChatChannelId) : undefined
  },

  connected(set, get) {
    // What was said while nobody was connected.
    if (isMainWindow()) loadShownChat(set, get)
  },

  clientsChanged(changes, set, get) {
    if (!isMainWindow()) return
    const { tree, activeChatChannelId: shown, activeConnectionId } = get()
    const isBegun = isBegunIn(activeConnectionId, get())
    if (newcomers(changes).some(isOwnClient)) {
      // Where a server has lost their channel, people go on in its own chat, which says so.
      const { activeChatChannelId: open } = mergeChatTabsForTree(tree, get(), isBegun)
      if (open && open !== shown)
        get()
          .activateChat(open)
          .catch(() => {})
    }
    const move = changes.find(({ was, is }) => was && is && isOwnClient(is) && was.parentId !== is.parentId)
    if (!move) return
    const here = findOwnChannelId(tree)
    // What was said there while they were elsewhere.
    if (here === shown) return loadShownChat(set, get)
    // Nobody writes to a channel that they have left. What they have begun there stays before their eyes.
    const isLeft = shown && shown === move.was!.parentId && !isBegun(shown)
    if (here && isLeft && readSetting('brondal.settings.chat.switchChannel'))
      get()
        .openChat(here)
        .catch(() => {})
  },

  events: (set, get) => ({
    ...followPartners(set, get),
    'chat.messageDeleted': (deleted) =>
      set(({ chatMessages }) => ({ chatMessages: chatMessages.filter(({ id }) => id !== deleted.id) })),
    'connection.stateChanged': ({ state }) => {
      if (!LOST.includes(state)) set(draftsHere)
    },
    'connection.treeChanged': ({ tree }) => {
      const { connectionState, activeChatChannelId } = get()
      if (tree.length > 0) {
        set((state) => chatsForTree(state))
        if (!activeChatChannelId) loadShownChat(set, get)
      }
      // Conversations outlast a connection that is about to come back.
      else if (LOST.includes(connectionState) && connectionState !== 'reconnecting') set(NO_CHATS)
    },
    'connection.serverInfoChanged': ({ serverInfo }) => {
      if (serverInfo)
        set((state) => ({
          chatTabLabels: { ...state.chatTabLabels, [SERVER_CHAT_ID]: serverInfo.name },
          ...draftsHere(state),
        }))
    },
  }),
}

function draftsHere(state: ClientStore) {
  const { activeConnectionId, connectionState, chatDrafts } = state
  const serverId = writtenOn(state)
  if (!activeConnectionId || !(serverId || connectionState === 'connecting')) return {}
  return { chatDrafts: takeUpDrafts(activeConnectionId, serverId, chatDrafts) }
}

function createChats(set: SetClientState, get: GetClientState): ChatStore {
  /** Changes the open conversations, also in what is kept of the tab for later. */
  function changeChats(change: (chat: ChatUiSnapshot) => Partial<ChatUiSnapshot>) {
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
    if (!isPrivateChat(tabId) || get().connectionState !== 'connected') return
    const { ask } = get().shownTab()
    ask('connection.sendPrivateChatStatus', { channelId: tabId, status: 'closed' }).catch(() => {})
  }

  return {
    ...NO_CHATS,
    ...createWriting(set, get),
    privateChatStatusByChannel: {},
    chatByConnection: {},
    ...begunBefore<Pick<ChatStore, 'chatDrafts' | 'chatByConnection'>>('chat'),
    isChatAtEnd: true,

    async openChat(tabId, label) {
      changeChats((chat) => {
        const opened = withChat(chat, tabId, isBegunIn(get().activeConnectionId, get()))
        // Whom people want to read gets in even so.
        const { chatTabs, chatTabLabels } = opened ?? { ...chat, chatTabs: [...chat.chatTabs, tabId] }
        const labels = label ? { ...chatTabLabels, [tabId]: label } : chatTabLabels
        // Whoever is there may have another name by now.
        return { chatTabs, chatTabLabels: chatLabelsForTree(get().tree, [tabId], labels) }
      })
      await get().activateChat(tabId)
    },

    setChatAtEnd: (isChatAtEnd) => set({ isChatAtEnd }),

    markChatRead: () =>
      changeChats(({ unreadChatTabs, activeChatChannelId }) => ({
        unreadChatTabs: unreadChatTabs.filter((id) => id !== activeChatChannelId),
      })),

    async activateChat(tabId) {
      changeChats(({ unreadChatTabs }) => ({
        activeChatChannelId: tabId,
        unreadChatTabs: unreadChatTabs.filter((id) => id !== tabId),
      }))
      await loadChatMessages(get, tabId)
    },

    closeChat(tabId) {
      if (tabId === SERVER_CHAT_ID) return
      tellPartnerClosed(tabId)
      changeChats(({ chatTabs, unreadChatTabs, activeChatChannelId }) => {
        const others = chatTabs.filter((id) => id !== tabId)
        return {
          chatTabs: others,
          unreadChatTabs: unreadChatTabs.filter((id) => id !== tabId),
          activeChatChannelId: activeChatChannelId === tabId ? (others[0] ?? null) : activeChatChannelId,
        }
      })
      loadShownChat(set, get)
    },

    closeAllChats() {
      get().chatTabs.forEach(tellPartnerClosed)
      changeChats(({ chatTabs }) => {
        const kept = chatTabs.filter((id) => id === SERVER_CHAT_ID)
        return { chatTabs: kept, unreadChatTabs: [], activeChatChannelId: kept[0] ?? null }
      })
      loadShownChat(set, get)
    },

    async clearChat(tabId = get().activeChatChannelId ?? undefined) {
      if (!tabId) return
      const { ask, show } = get().shownTab()
      await ask('chat.clear', tabId)
      if (get().activeChatChannelId === tabId) show({ chatMessages: [] })
    },
  }
}

function loadShownChat(set: SetClientState, get: GetClientState) {
  const { activeChatChannelId } = get()
  if (!activeChatChannelId) return set({ chatMessages: [] })
  loadChatMessages(get, activeChatChannelId).catch(() => {})
}

/** People change conversations faster than they load: only the one that is still shown gets its messages. */
async function loadChatMessages(get: GetClientState, tabId: ChatTabId): Promise<void> {
  const { ask, show } = get().shownTab()
  const kept = await ask('chat.getMessages', tabId)
  if (get().activeChatChannelId === tabId)
    show(({ chatMessages }) => ({ chatMessages: withLocalLines(kept, chatMessages, tabId) }))
}

/** The open conversations, when the tree has changed anything about them. */
function chatsForTree(state: ClientStore): Partial<ChatStore> {
  const chat = snapshotChatUi(state)
  const chatTabs = chatTabsForTree(state.tree, chat.chatTabs)
  const chatTabLabels = chatLabelsForTree(state.tree, chatTabs, chat.chatTabLabels)
  const activeChatChannelId = chat.activeChatChannelId ?? chatTabs[0] ?? null
  const isSame =
    activeChatChannelId === state.activeChatChannelId &&
    chatTabLabels === state.chatTabLabels &&
    chatTabs.join() === state.chatTabs.join()
  if (isSame) return {}
  const changed = { ...chat, chatTabs, chatTabLabels, activeChatChannelId }
  return {
    ...changed,
    chatByConnection: rememberChatUi(state.chatByConnection, state.activeConnectionId, changed),
  }
}
