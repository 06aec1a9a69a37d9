/*
 * Keeps which nodes of the tree are selected, which are collapsed, and what is known of the
 * selected one. A click first shows what the tree tells, then `showDetails` asks for the rest, and
 * `isShown` lets a late answer find out that people have moved on. Events of the main process
 * update the same state: a new tree may remove the selected node, and new details count only if
 * they belong to the node whose details are shown. Details of channels, users and bots exclude one
 * another, so whoever sets one kind has to clear the others.
 */
import type { TreeNode, TreeNodeType } from '@brondal/shared/channel-tree/records.ts'
import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { ChannelInfo, UserInfo } from '@brondal/shared/info-panel/records.ts'
import { isServed } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import { LOST } from '../store/active-tab.ts'
import { handToMainWindow } from '../store/hand-over.ts'
import type { GetClientState, SetClientState, Subject } from '../store/subject.ts'
import { collectCollapsibleIds, filterClientNodeIds, findNode } from '../store/walk-tree.ts'
import { createDetails, type Selection } from './details.ts'
import { optimisticBotInfo, optimisticChannelInfo, optimisticUserInfo } from './placeholders.ts'

type SelectionStore = {
  /**
   * The node that was clicked last. It need not be in `selectedNodeIds`: a channel never is, and
   * neither is a person who was just toggled off.
   */
  selectedNodeId: string | null
  /**
   * Holds clients only, without duplicates.
   */
  selectedNodeIds: string[]
  collapsedTreeNodes: string[]
  channelInfo: ChannelInfo | null
  userInfo: UserInfo | null

  selectNode(nodeId: string, nodeType: TreeNodeType): Promise<void>
  toggleNodeSelection(nodeId: string): void
  addNodesToSelection(nodeIds: string[]): void
  setTreeNodeCollapsed(nodeId: string, collapsed: boolean): void
  collapseAllTreeChannels(): void
  expandAllTreeChannels(): void
}

/**
 * These arrays and nulls are shared by several states, so lists are replaced and not changed in
 * place.
 */
const NOTHING = { selectedNodeId: null, selectedNodeIds: [] }
const NO_DETAILS = { channelInfo: null, userInfo: null }

/** What is selected in the tree, with its details. The chat may follow. */
export const selection: Subject<SelectionStore> = {
  store: createSelection,
  tabChosen: () => ({ ...NOTHING, ...NO_DETAILS }),
  // With nothing selected people see the server.
  tabRead: () => ({ selectedNodeId: SERVER_CHAT_ID, selectedNodeIds: [], ...NO_DETAILS }),
  // The main process reads more of whatever is selected in the main window.
  tabShown(_, get) {
    // Other windows must not ask, or they would change what the main process has selected for the
    // main window.
    if (get().connectionState !== 'connected' || !isMainWindow()) return
    const { ask } = get().shownTab()
    ask('connection.selectNode', SERVER_CHAT_ID).catch(() => {})
  },

  events: (set, get) => ({
    'connection.stateChanged': ({ state }) => {
      // `NO_DETAILS` does not cover `botInfo`, which is why it is cleared by name here and below.
      if (LOST.includes(state)) set({ ...NOTHING, ...NO_DETAILS, botInfo: null })
    },
    'connection.treeChanged': ({ tree }) => {
      // An empty tree says nothing about who is gone, so the selection is kept and only the
      // details go.
      if (tree.length === 0) return set({ ...NO_DETAILS, botInfo: null })
      // This has to come first, as `followSelected` returns at once when nothing is selected.
      if (get().selectedNodeId === null) set({ selectedNodeId: SERVER_CHAT_ID })
      followSelected(set, get)
    },
    // Both are of the node that is selected in the main process, which may be the one before. Whoever selects several
    // people still sees the details from before that.
    'connection.channelInfoChanged': ({ channelInfo }) => {
      const { channelInfo: shown, selectedNodeId } = get()
      // The details shown decide, and the selected node only if there are none. With u-5 shown and
      // u-6 toggled on, an update for u-5 is taken and one for u-6 is not.
      if (channelInfo?.id === (shown?.id ?? selectedNodeId)) set({ channelInfo })
    },
    'connection.userInfoChanged': ({ userInfo }) => {
      const { userInfo: shown, selectedNodeId, botInfo } = get()
      // While a bot is shown, user details for the same node would put a second kind of details
      // beside it.
      if (userInfo?.id === (shown?.id ?? selectedNodeId) && !botInfo) set({ userInfo })
    },
  }),
}

/**
 * Details of what is gone give way to the server's. Others who are selected stay so, and so does the chat:
 * people may be writing in it.
 */
function followSelected(set: SetClientState, get: GetClientState) {
  const { tree, selectedNodeId, selectedNodeIds, userInfo, shownTab } = get()
  if (!selectedNodeId) return
  const node = findNode(tree, selectedNodeId)
  const isRecording = node?.flags?.includes('recording') ?? false
  if (!node) {
    // From u-1, u-5 and u-7, with u-7 selected last and now gone, u-1 and u-5 remain and u-5
    // becomes the selected node. With nobody left it is the server.
    const others = filterClientNodeIds(tree, selectedNodeIds)
    set({
      selectedNodeId: others.at(-1) ?? SERVER_CHAT_ID,
      selectedNodeIds: others,
      ...NO_DETAILS,
      botInfo: null,
    })
    // The main process is told to select the server even if others stay marked, since their
    // details are not loaded here. A failure changes nothing on screen.
    shownTab()
      .ask('connection.selectNode', SERVER_CHAT_ID)
      .catch(() => {})
  } else if (userInfo?.id === node.id && Boolean(userInfo.isRecording) !== isRecording)
    set({ userInfo: { ...userInfo, isRecording } })
}

function createSelection(set: SetClientState, get: GetClientState): SelectionStore {
  // The most recent selection. Each is a new object, so two clicks on the same node are told apart
  // as well.
  let latest: Selection | undefined
  const showDetails = createDetails(set, get)

  function select(nodeId: string): Selection {
    const { tree, activeChatChannelId: chatBefore } = get()
    const tab = get().shownTab()
    // Tab, node and chat are noted as they are at the time of the click, because all of them may
    // have changed by the time an answer comes.
    const selection = {
      tab,
      nodeId,
      chatBefore,
      node: findNode(tree, nodeId),
      // People select faster than servers answer.
      isShown: () => latest === selection && get().selectedNodeId === nodeId && tab.isShown(),
    }
    latest = selection
    return selection
  }

  const clientsIn = (ids: string[]) => filterClientNodeIds(get().tree, ids)

  return {
    ...NOTHING,
    ...NO_DETAILS,
    collapsedTreeNodes: [],

    async selectNode(nodeId, nodeType) {
      const isClient = nodeType === 'user' || nodeType === 'bot'
      const selected = { selectedNodeId: nodeId, selectedNodeIds: isClient ? [nodeId] : [] }
      // When the main window takes over, only the marks are set here and no details are asked for.
      if (handToMainWindow(get, 'selectNode', nodeId, nodeType)) return set(selected)

      // Must run before the state changes and before any waiting, so that an earlier selection is
      // outdated at once.
      const selection = select(nodeId)
      const { node } = selection
      // Where the bridge does not serve bot details, a bot is shown as an ordinary user.
      const isBot = nodeType === 'bot' && isServed('connection.getBotInfo')
      // Sets one kind of details and nulls the other two in a single step, so no details of the
      // previous node remain beside the new one.
      set(({ tree, channelInfo, userInfo, botInfo }) => ({
        ...selected,
        channelInfo: nodeType === 'channel' ? known(channelInfo, node, optimisticChannelInfo) : null,
        userInfo: isClient && !isBot ? known(userInfo, node, (user) => optimisticUserInfo(user, tree)) : null,
        botInfo: isBot ? known(botInfo, node, optimisticBotInfo) : null,
      }))
      // Sent before the details are read but awaited after them, so neither delays the other's
      // start. The catch is attached right away because a failure may come while nobody awaits it
      // yet.
      const noted = selection.tab.ask('connection.selectNode', nodeId).catch(() => {})
      // Of what cannot be read, people see what the tree tells.
      await showDetails(selection, nodeType).catch(() => {})
      await noted
    },

    toggleNodeSelection(nodeId) {
      // Channels, the server and ids that are not in the tree are ignored.
      if (clientsIn([nodeId]).length === 0) return
      const selected = clientsIn(get().selectedNodeIds)
      const others = selected.filter((id) => id !== nodeId)
      // If filtering made the list shorter, the person was in it and is now out; otherwise they
      // are appended. With u-5 and u-6 selected, toggling u-5 leaves u-6.
      set({
        selectedNodeId: nodeId,
        selectedNodeIds: others.length < selected.length ? others : [...selected, nodeId],
      })
    },

    addNodesToSelection(nodeIds) {
      const added = clientsIn(nodeIds)
      if (added.length === 0) return
      // The set drops repeated ids and keeps the first place of each. Those who have left the tree
      // are dropped on the way.
      set(({ selectedNodeIds }) => ({
        selectedNodeId: added.at(-1),
        selectedNodeIds: [...new Set([...clientsIn(selectedNodeIds), ...added])],
      }))
    },

    setTreeNodeCollapsed(nodeId, collapsed) {
      set(({ collapsedTreeNodes }) => {
        // Taken out first in either case, so collapsing a node twice does not list it twice.
        const others = collapsedTreeNodes.filter((id) => id !== nodeId)
        return { collapsedTreeNodes: collapsed ? [...others, nodeId] : others }
      })
    },
    collapseAllTreeChannels() {
      const ids = collectCollapsibleIds(get().tree)
      // The server stays open, or collapsing all would hide the channels themselves.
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
  // Selecting the same node again keeps the full details instead of falling back to placeholders
  // until the answer comes.
  return info?.id === node.id ? info : fromTree(node)
}
