/*
 * Applies what the main process reports about tabs, connection state, tree and node details to the
 * store. Apart from the tab list, events of another tab are dropped, since the store holds the
 * view of the active one. A new tree updates the conversations first, then local audio and
 * contacts, then the selection. Server info and tree arrive separately, so both lead to the same
 * look at the clients, which remembers the last tree and server it saw. When a connection is lost
 * its tree and selection go at once, but conversations are cleared only after it has ended.
 */
import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { ConnectionState } from '@brondal/shared/records/connection.ts'
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { isMainWindow } from '../app/window-route.ts'
import { hydrateClientAudioFromTree } from '../audio/client-audio.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import {
  clientIdOf,
  findClient,
  findNode,
  hasSameClients,
  isOwnClient,
  treeClientNickname,
  treeClientUniqueId,
  walkTreeClients,
} from '../channel-tree/walk.ts'
import { loadContacts, touchContactsFromTree } from '../contacts/contacts.ts'
import { t } from '../i18n/language.ts'
import { applyTabList, connectionStatusText } from './active-tab.ts'
import { loadChatMessages } from './chat-tabs.ts'
import { chatTabsForTree, rememberChatUi, snapshotChatUi } from './chat-ui.ts'
import { type EventHandlers, isOfOtherTab } from './event-handlers.ts'
import { NO_TARGETS } from './stale-targets.ts'
import type { ClientState, GetClientState, SetClientState } from './state.ts'

const NO_DETAILS = { channelInfo: null, userInfo: null, botInfo: null }
const NO_CHATS = {
  chatTabs: [],
  chatTabLabels: {},
  unreadChatTabs: [],
  chatMessages: [],
  activeChatChannelId: null,
}
/**
 * Reconnecting counts as lost too: the tree is emptied although the connection may come back.
 */
const LOST: ConnectionState[] = ['disconnected', 'error', 'reconnecting']

/** Follows the server tabs and what is on the server of the active one. */
export function createConnectionEvents(set: SetClientState, get: GetClientState): EventHandlers {
  /** Whom we have looked at already, and on which server. */
  let met: { tree: TreeNode[]; serverId?: string } = { tree: [] }
  const isOther = (payload: { connectionId?: string }) => isOfOtherTab(get, payload)

  function loadShownChat() {
    const { activeChatChannelId } = get()
    if (activeChatChannelId) loadChatMessages(set, get, activeChatChannelId).catch(() => {})
  }

  async function tellOfOfflineMessages() {
    if (!isServed('connection.listOfflineMessages')) return
    const { activeConnectionId } = get()
    const messages = await brondalInvoke('connection.listOfflineMessages')
    // The answer belongs to the tab that was active when it was asked for. After a change of tab,
    // its count would show up on the wrong server.
    if (get().activeConnectionId !== activeConnectionId) return
    const count = messages.filter(({ read }) => !read).length
    get().setUnreadOfflineMessages(count)
    if (count > 0) get().pushLocalEvent(t('adminTools.unreadNotice', { count }))
  }

  /** Whoever comes or goes may have a volume of their own, or be a contact. */
  function meetClients() {
    const { tree, serverInfo } = get()
    // Both the server and its clients must match. If a tree comes before its server info, met
    // keeps an undefined serverId, so the later info differs from it and the clients are looked at
    // then.
    const isKnown = serverInfo?.uniqueId === met.serverId && hasSameClients(met.tree, tree)
    met = { tree, serverId: serverInfo?.uniqueId }
    // What people chose for somebody is kept for each server. It tells who it is a moment after its tree.
    if (isKnown || !serverInfo) return
    // This runs before the contacts are checked, so that the mute test below sees the settings
    // restored for this server.
    set(({ clientAudio }) => ({
      clientAudio: hydrateClientAudioFromTree(tree, serverInfo.uniqueId, clientAudio),
    }))

    const contacts = new Map(loadContacts().map((contact) => [contact.uniqueId, contact]))
    if (contacts.size === 0) return
    const seen: { uniqueId: string; nickname: string }[] = []
    // Clients without a unique id cannot be matched with a contact, and one's own client is left
    // out. A contact marked as muted is muted here unless it already is; nothing is unmuted.
    walkTreeClients(tree, (node) => {
      const uniqueId = treeClientUniqueId(node)
      if (!uniqueId || isOwnClient(node)) return
      seen.push({ uniqueId, nickname: treeClientNickname(node) })
      const clientId = clientIdOf(node)
      if (clientId && contacts.get(uniqueId)?.ignore.mute && !get().clientAudio[clientId]?.muted)
        get().setClientLocalAudio(clientId, { muted: true }, uniqueId)
    })
    touchContactsFromTree(seen, serverInfo.name)
  }

  /** Details of somebody who has left give way to the server's. The chat stays: people may be writing in it. */
  function followSelection(tree: TreeNode[]) {
    const { selectedNodeId, userInfo, clientConnectionInfoTarget: target } = get()
    // Only ids that begin with u- or b- are followed. A selected channel or the server is left
    // alone, even when it is missing from the new tree.
    if (selectedNodeId && /^[ub]-/.test(selectedNodeId)) {
      const node = findNode(tree, selectedNodeId)
      const isRecording = node?.flags?.includes('recording') ?? false
      // The store changes first and the main process is told afterwards, so that the details it
      // sends next fit the selection.
      if (!node) {
        set({ selectedNodeId: SERVER_CHAT_ID, selectedNodeIds: [], ...NO_DETAILS })
        brondalInvoke('connection.selectNode', SERVER_CHAT_ID).catch(() => {})
      } else if (userInfo?.id === node.id && Boolean(userInfo.isRecording) !== isRecording)
        set({ userInfo: { ...userInfo, isRecording } })
    }
    // The connection details of a client close on their own when that client leaves, whatever is
    // selected.
    if (target && !findClient(tree, (node) => clientIdOf(node) === target.clientId))
      set({ clientConnectionInfoTarget: null })
  }

  return {
    'connection.tabsChanged': (list) => {
      // Read before applyTabList changes the state, as the comparison below needs the former tab.
      const { activeConnectionId } = get()
      set((state) => applyTabList(state, list))
      // Another window chose this tab, or the one before was closed.
      if (list.activeConnectionId && list.activeConnectionId !== activeConnectionId)
        get()
          .reloadActiveConnectionUi()
          .catch(() => {})
    },

    'connection.stateChanged': (payload) => {
      if (isOther(payload)) return
      const connectionState = payload.state
      // Must be worked out before set() overwrites the old state. A repeated "connected" is not
      // new and loads nothing again.
      const isNew = connectionState === 'connected' && get().connectionState !== 'connected'
      // Being away survives a reconnect but not an end or an error. A spread of false adds
      // nothing, so the fields in a branch that does not apply keep their values.
      set(({ away }) => ({
        connectionState,
        statusText: connectionStatusText(connectionState),
        away: connectionState === 'disconnected' || connectionState === 'error' ? false : away,
        ...(connectionState !== 'connected' && NO_TARGETS),
        ...(LOST.includes(connectionState) && {
          tree: [],
          selectedNodeId: null,
          selectedNodeIds: [],
          ...NO_DETAILS,
        }),
      }))
      if (!isNew || !isMainWindow()) return
      loadShownChat()
      tellOfOfflineMessages().catch(() => {})
    },

    'connection.treeChanged': (payload) => {
      if (isOther(payload)) return
      const { tree } = payload
      const before = get()
      // An empty tree takes the details with it but stops before meetClients, so met still
      // describes the last clients seen.
      if (tree.length === 0) {
        // Conversations outlast a connection that is about to come back.
        const hasEnded = ['disconnected', 'error'].includes(before.connectionState)
        set({
          tree: [],
          ...NO_DETAILS,
          ...(hasEnded && { ...NO_CHATS, selectedNodeId: null, selectedNodeIds: [] }),
        })
        return
      }
      // With nothing selected people see the server.
      const selectedNodeId = before.selectedNodeId ?? SERVER_CHAT_ID
      // Tree, selection and conversations change in a single set(), so no render sees a new tree
      // with old tabs.
      set({ tree, selectedNodeId, ...chatsForTree(before, tree) })
      // A chat that was already active has its messages. Only one that this tree has just opened
      // needs loading, which is why the earlier state is asked.
      if (!before.activeChatChannelId) loadShownChat()
      meetClients()
      followSelection(tree)
    },

    'connection.serverInfoChanged': (payload) => {
      if (isOther(payload)) return
      const { serverInfo } = payload
      // Without server info the last label of the server's chat stays.
      set(({ chatTabLabels }) => ({
        serverInfo,
        chatTabLabels: serverInfo ? { ...chatTabLabels, [SERVER_CHAT_ID]: serverInfo.name } : chatTabLabels,
      }))
      meetClients()
    },

    // Both are of the node that is selected in the main process, which may be the one before.
    'connection.channelInfoChanged': (payload) => {
      const { channelInfo } = payload
      // Details of a node that is no longer selected are dropped. Null has no id to match the
      // selection, so it clears nothing.
      if (!isOther(payload) && channelInfo?.id === get().selectedNodeId) set({ channelInfo })
    },
    'connection.userInfoChanged': (payload) => {
      const { userInfo } = payload
      // While a bot's details are shown, those of its user do not replace anything.
      if (!isOther(payload) && userInfo?.id === get().selectedNodeId && !get().botInfo) set({ userInfo })
    },
  }
}

/** The open conversations, when the new tree changes anything about them. */
function chatsForTree(state: ClientState, tree: TreeNode[]): Partial<ClientState> {
  const chat = snapshotChatUi(state)
  const chatTabs = chatTabsForTree(tree, chat.chatTabs)
  const activeChatChannelId = chat.activeChatChannelId ?? chatTabs[0] ?? null
  // Joined ids compare content and order, as chatTabsForTree may return a new array with the same
  // tabs.
  const isSame =
    activeChatChannelId === state.activeChatChannelId && chatTabs.join() === state.chatTabs.join()
  if (isSame) return {}
  const changed = { ...chat, chatTabs, activeChatChannelId }
  // The change is also kept under the active connection, so that the copy for this tab matches
  // what is shown.
  return {
    ...changed,
    chatByConnection: rememberChatUi(state.chatByConnection, state.activeConnectionId, changed),
  }
}
