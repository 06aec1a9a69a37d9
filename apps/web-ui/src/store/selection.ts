import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { TreeNode, TreeNodeType } from '@brondal/shared/records/tree-info.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { collectCollapsibleIds, filterClientNodeIds, findChannelOf, findNode } from '../channel-tree/walk.ts'
import { readStoredSwitch } from '../storage/stored.ts'
import { handToMainWindow } from './main-window.ts'
import { looksLikeMusicBot } from './music-bots.ts'
import { optimisticBotInfo, optimisticChannelInfo, optimisticUserInfo } from './placeholders.ts'
import type { ClientState, GetClientState, SetClientState, TreeActions } from './state.ts'

type SelectionActions = Pick<
  TreeActions,
  | 'selectNode'
  | 'toggleNodeSelection'
  | 'addNodesToSelection'
  | 'setTreeNodeCollapsed'
  | 'collapseAllTreeChannels'
  | 'expandAllTreeChannels'
>

type Selection = { nodeId: string; node: TreeNode | null; chatBefore: string | null; isShown(): boolean }

/** Most second clicks come within that time. */
const SECOND_CLICK_WITHIN_MS = 300

/** What is selected in the tree, with its details. The chat may follow. */
export function createSelection(set: SetClientState, get: GetClientState): SelectionActions {
  let latest: Selection | undefined
  /** Clients who turned out to be music bots, whatever their names are. */
  const bots = new Set<string>()

  function select(nodeId: string): Selection {
    const { tree, activeConnectionId, activeChatChannelId: chatBefore } = get()
    const selection = {
      nodeId,
      chatBefore,
      node: findNode(tree, nodeId),
      // People select faster than servers answer.
      isShown: () =>
        latest === selection &&
        get().selectedNodeId === nodeId &&
        get().activeConnectionId === activeConnectionId,
    }
    latest = selection
    return selection
  }

  /** Shows an answer that may take its time. Until then, or without one, there is what we know. */
  async function showLater<Info>(
    { isShown }: Selection,
    reading: Promise<Info | null>,
    change: (info: Info) => Partial<ClientState>,
  ) {
    const info = await reading.catch(() => null)
    if (info && isShown()) set(change(info))
  }

  /** A double click selects somebody and opens the chat with them: what people chose meanwhile stays. */
  async function showChatOf({ chatBefore }: Selection, channelId: string, name?: string) {
    if (get().activeChatChannelId === chatBefore) await get().openChat(channelId, name)
  }

  async function showServer(selection: Selection) {
    showLater(selection, brondalInvoke('connection.getServerInfo'), (serverInfo) => ({ serverInfo }))
    if (chatFollows('switchChannel')) await get().openChat(SERVER_CHAT_ID)
  }

  async function showChannel(selection: Selection) {
    const { nodeId, node, isShown } = selection
    const channelInfo = await brondalInvoke('connection.getChannelInfo', nodeId).catch(
      () => get().channelInfo,
    )
    if (!isShown()) return
    set({ channelInfo })
    showLater(selection, brondalInvoke('connection.refreshChannelInfo', nodeId), (info) => ({
      channelInfo: info,
    }))
    if (chatFollows('switchChannel')) await showChatOf(selection, nodeId, node?.name)
  }

  async function showClient(selection: Selection) {
    const { nodeId, isShown } = selection
    const userInfo = await brondalInvoke('connection.getUserInfo', nodeId).catch(() => null)
    if (!isShown()) return
    set({ userInfo, botInfo: null })
    showLater(selection, brondalInvoke('connection.refreshUserInfo', nodeId), (info) =>
      get().botInfo ? {} : { userInfo: info },
    )
    const channel = findChannelOf(get().tree, nodeId)
    if (!channel || !chatFollows('switchClient')) return
    // A second click opens the chat with them. Their channel's would only flash up, and count as read.
    await new Promise((resolve) => setTimeout(resolve, SECOND_CLICK_WITHIN_MS))
    if (isShown()) await showChatOf(selection, channel.id, channel.name)
  }

  async function showClientOrBot(selection: Selection, nodeType: TreeNodeType) {
    const { nodeId, isShown } = selection
    const botInfo = await brondalInvoke('connection.getBotInfo', nodeId).catch(() => null)
    if (!isShown()) return
    if (botInfo) set({ botInfo, userInfo: null })
    else if (nodeType === 'user') await showClient(selection)
    loadBot(selection)
  }

  /** Only the full answer tells for sure. */
  async function loadBot({ nodeId, isShown }: Selection) {
    const botInfo = await brondalInvoke('connection.loadBotInfo', nodeId).catch(() => null)
    if (!isShown()) return
    if (botInfo) {
      bots.add(nodeId)
      set({ botInfo, userInfo: null })
    } else {
      bots.delete(nodeId)
      if (get().botInfo?.botDatabaseId === 0) set({ botInfo: null })
    }
  }

  async function showDetails(selection: Selection, nodeType: TreeNodeType) {
    const { nodeId, node } = selection
    if (nodeType === 'server') return showServer(selection)
    if (nodeType === 'channel') return showChannel(selection)
    if (nodeType === 'spacer') return
    const mayBeBot = nodeType === 'bot' || bots.has(nodeId) || looksLikeMusicBot(node)
    if (mayBeBot && isServed('connection.getBotInfo')) await showClientOrBot(selection, nodeType)
    else await showClient(selection)
  }

  const clientsIn = (ids: string[]) => filterClientNodeIds(get().tree, ids)

  return {
    async selectNode(nodeId, nodeType) {
      const isClient = nodeType === 'user' || nodeType === 'bot'
      const selected = { selectedNodeId: nodeId, selectedNodeIds: isClient ? [nodeId] : [] }
      if (handToMainWindow(get, 'selectNode', nodeId, nodeType)) return set(selected)

      const selection = select(nodeId)
      const { node } = selection
      const isBot = nodeType === 'bot' && isServed('connection.getBotInfo')
      set(({ tree, channelInfo, userInfo, botInfo }) => ({
        ...selected,
        channelInfo: nodeType === 'channel' ? known(channelInfo, node, optimisticChannelInfo) : null,
        userInfo: isClient && !isBot ? known(userInfo, node, (user) => optimisticUserInfo(user, tree)) : null,
        botInfo: isBot ? known(botInfo, node, optimisticBotInfo) : null,
      }))
      const noted = brondalInvoke('connection.selectNode', nodeId).catch(() => {})
      // Of what cannot be read, people see what the tree tells.
      await showDetails(selection, nodeType).catch(() => {})
      await noted
    },

    toggleNodeSelection(nodeId) {
      if (clientsIn([nodeId]).length === 0) return
      const selected = clientsIn(get().selectedNodeIds)
      const others = selected.filter((id) => id !== nodeId)
      set({
        selectedNodeId: nodeId,
        selectedNodeIds: others.length < selected.length ? others : [...selected, nodeId],
      })
    },

    addNodesToSelection(nodeIds) {
      const added = clientsIn(nodeIds)
      if (added.length === 0) return
      set(({ selectedNodeIds }) => ({
        selectedNodeId: added.at(-1),
        selectedNodeIds: [...new Set([...clientsIn(selectedNodeIds), ...added])],
      }))
    },

    setTreeNodeCollapsed(nodeId, collapsed) {
      set(({ collapsedTreeNodes }) => {
        const others = collapsedTreeNodes.filter((id) => id !== nodeId)
        return { collapsedTreeNodes: collapsed ? [...others, nodeId] : others }
      })
    },
    collapseAllTreeChannels() {
      const ids = collectCollapsibleIds(get().tree)
      set({ collapsedTreeNodes: ids.filter((id) => id !== SERVER_CHAT_ID) })
    },
    expandAllTreeChannels: () => set({ collapsedTreeNodes: [] }),
  }
}

/** What we have of a node already, else what the tree tells of it. */
function known<Info extends { id: string }>(
  info: Info | null,
  node: TreeNode | null,
  fromTree: (node: TreeNode) => Info,
): Info | null {
  if (!node) return null
  return info?.id === node.id ? info : fromTree(node)
}

/** Whether the chat goes along with what people select. */
const chatFollows = (setting: 'switchChannel' | 'switchClient') =>
  readStoredSwitch(`brondal.settings.chat.${setting}`, true)
