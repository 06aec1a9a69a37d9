import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type {
  ConnectionList,
  ConnectionState,
  ConnectionTabInfo,
} from '@brondal/shared/records/connection.ts'
import type { ServerInfo, TreeNode } from '@brondal/shared/records/tree-info.ts'
import { hydrateClientAudioFromTree } from '../audio/client-audio.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { defaultChatUi, mergeChatTabsForTree, rememberChatUi } from './chat-ui.ts'
import type { ActiveTabState, ClientState, SetClientState } from './state.ts'

const STATUS_TEXTS = {
  connected: 'status.connected',
  connecting: 'status.connecting',
  reconnecting: 'status.reconnecting',
  error: 'status.connectionFailed',
  disconnected: 'status.disconnected',
} as const

export const connectionStatusText = (state: ConnectionState): string => t(STATUS_TEXTS[state])

/** false, true (away without a message) or the away message. */
export function uiAwayFromTab(tab: ConnectionTabInfo | undefined): boolean | string {
  return tab?.away ? tab.awayMessage?.trim() || true : false
}

export const activeTabAway = (list: ConnectionList): boolean | string => uiAwayFromTab(findActiveTab(list))

const findActiveTab = ({ connections, activeConnectionId }: ConnectionList) =>
  connections.find(({ id }) => id === activeConnectionId)

/** Nothing is known of the tab but its state. */
export function emptyView(connectionState: ConnectionState = 'disconnected'): ActiveTabState {
  return {
    connectionState,
    statusText: connectionStatusText(connectionState),
    away: false,
    tree: [],
    selectedNodeId: null,
    selectedNodeIds: [],
    serverInfo: null,
    channelInfo: null,
    userInfo: null,
    botInfo: null,
    activeChatChannelId: null,
    chatTabs: [],
    chatTabLabels: {},
    unreadChatTabs: [],
    chatMessages: [],
    privateChatStatusByChannel: {},
    clientAudio: {},
  }
}

/**
 * Takes over the tabs as the main process lists them. Another active tab begins with an empty view and its own
 * conversations: on the next server the same ids mean other channels and other people.
 */
export function applyTabList(state: ClientState, list: ConnectionList): Partial<ClientState> {
  const { connections, activeConnectionId } = list
  const tabs = { connections, activeConnectionId, away: activeTabAway(list) }
  if (activeConnectionId === state.activeConnectionId) return tabs

  const chats = rememberChatUi(state.chatByConnection, state.activeConnectionId, state)
  const chatByConnection = Object.fromEntries(
    connections.flatMap(({ id }) => (chats[id] ? [[id, chats[id]]] : [])),
  )
  const view = emptyView(findActiveTab(list)?.state)
  if (!activeConnectionId) return { ...view, ...tabs, chatByConnection }
  return { ...view, ...(chatByConnection[activeConnectionId] ?? defaultChatUi()), ...tabs, chatByConnection }
}

/** Reads all that is shown of the active tab but its messages, and selects the server. */
export async function showActiveTab(set: SetClientState, list?: ConnectionList): Promise<void> {
  const { tabs, connectionState, tree, serverInfo } = await readActiveTab(list)
  set((before) => {
    const state = { ...before, ...applyTabList(before, tabs) }
    const { activeConnectionId, connections, away, clientAudio } = state
    if (!activeConnectionId) return { ...emptyView(), activeConnectionId, connections, chatByConnection: {} }
    const chat = mergeChatTabsForTree(tree, state)
    if (serverInfo) chat.chatTabLabels = { ...chat.chatTabLabels, [SERVER_CHAT_ID]: serverInfo.name }
    return {
      ...emptyView(connectionState),
      activeConnectionId,
      connections,
      away,
      tree,
      serverInfo,
      selectedNodeId: SERVER_CHAT_ID,
      clientAudio: hydrateClientAudioFromTree(tree, serverInfo?.uniqueId, clientAudio),
      ...chat,
      chatByConnection: rememberChatUi(state.chatByConnection, activeConnectionId, chat),
      chatMessages: state.chatMessages,
      privateChatStatusByChannel: state.privateChatStatusByChannel,
    }
  })
}

type ActiveTab = {
  tabs: ConnectionList
  connectionState: ConnectionState
  tree: TreeNode[]
  serverInfo: ServerInfo | null
}

async function readActiveTab(list?: ConnectionList): Promise<ActiveTab> {
  const [before, connectionState, tree, serverInfo, tabs] = await Promise.all([
    list ?? brondalInvoke('connection.listTabs'),
    brondalInvoke('connection.getState'),
    brondalInvoke('connection.getTree'),
    brondalInvoke('connection.getServerInfo'),
    brondalInvoke('connection.listTabs'),
  ])
  // The reads name no tab. When people chose another one in between, they may be of either.
  const isOneTab = before.activeConnectionId === tabs.activeConnectionId
  return isOneTab ? { tabs, connectionState, tree, serverInfo } : readActiveTab(tabs)
}
