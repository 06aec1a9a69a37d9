import type { TreeNode, TreeNodeType } from '@brondal/shared/channel-tree/records.ts'
import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { isServed } from '../bridge/brondal.ts'
import { isWritingNow } from '../keyboard/typing.ts'
import { looksLikeMusicBot } from '../music-bots/subject.ts'
import { readSetting } from '../settings/settings.ts'
import type { ClientStore } from '../store/all-subjects.ts'
import type { ServerTab } from '../store/server-tab.ts'
import type { GetClientState, SetClientState } from '../store/subject.ts'
import { findChannelOf, isPartnerIn } from '../store/walk-tree.ts'

export type Selection = {
  tab: ServerTab
  nodeId: string
  node: TreeNode | null
  chatBefore: string | null
  isShown(): boolean
}

/** Most second clicks come within that time. */
const SECOND_CLICK_WITHIN_MS = 300

/** Reads the details of what people have selected. The chat may follow. */
export function createDetails(set: SetClientState, get: GetClientState) {
  /** Clients who turned out to be music bots, whatever their names are. */
  const bots = new Set<string>()

  /** Shows an answer that may take its time. Until then, or without one, there is what we know. */
  async function showLater<Info>(
    { isShown }: Selection,
    reading: Promise<Info | null>,
    change: (info: Info) => Partial<ClientStore>,
  ) {
    const info = await reading.catch(() => null)
    if (info && isShown()) set(change(info))
  }

  /**
   * A double click selects somebody and opens the chat with them: what people chose meanwhile stays. Whoever writes by now
   * would send the rest of the line to others.
   */
  async function showChatOf({ chatBefore }: Selection, channelId: string, name?: string) {
    if (get().activeChatChannelId === chatBefore && !isWritingNow()) await get().openChat(channelId, name)
  }

  async function showServer(selection: Selection) {
    showLater(selection, selection.tab.ask('connection.refreshServerInfo'), (serverInfo) => ({ serverInfo }))
    if (chatFollows('switchChannel')) await get().openChat(SERVER_CHAT_ID)
  }

  async function showChannel(selection: Selection) {
    const { tab, nodeId, node, isShown } = selection
    const channelInfo = await tab.ask('connection.getChannelInfo', nodeId).catch(() => get().channelInfo)
    if (!isShown()) return
    set({ channelInfo })
    showLater(selection, selection.tab.ask('connection.refreshChannelInfo', nodeId), (info) => ({
      channelInfo: info,
    }))
    if (chatFollows('switchChannel')) await showChatOf(selection, nodeId, node?.name)
  }

  async function showClient(selection: Selection) {
    const { tab, nodeId, node, chatBefore, isShown } = selection
    const userInfo = await tab.ask('connection.getUserInfo', nodeId).catch(() => null)
    if (!isShown()) return
    set({ userInfo, botInfo: null })
    showLater(selection, selection.tab.ask('connection.refreshUserInfo', nodeId), (info) =>
      get().botInfo ? {} : { userInfo: info },
    )
    const channel = findChannelOf(get().tree, nodeId)
    if (!channel || !chatFollows('switchClient')) return
    // What people are about to write to somebody would reach the whole channel.
    if (node && chatBefore && isPartnerIn(chatBefore, node)) return
    // A second click opens the chat with them. Their channel's would only flash up, and count as read.
    await new Promise((resolve) => setTimeout(resolve, SECOND_CLICK_WITHIN_MS))
    if (isShown()) await showChatOf(selection, channel.id, channel.name)
  }

  async function showClientOrBot(selection: Selection, nodeType: TreeNodeType) {
    const { tab, nodeId, isShown } = selection
    const botInfo = await tab.ask('connection.getBotInfo', nodeId).catch(() => null)
    if (!isShown()) return
    if (botInfo) set({ botInfo, userInfo: null })
    else if (nodeType === 'user') await showClient(selection)
    loadBot(selection)
  }

  /** Only the full answer tells for sure. */
  async function loadBot({ tab, nodeId, isShown }: Selection) {
    const botInfo = await tab.ask('connection.loadBotInfo', nodeId).catch(() => null)
    if (!isShown()) return
    if (botInfo) {
      bots.add(nodeId)
      set({ botInfo, userInfo: null })
    } else {
      bots.delete(nodeId)
      if (get().botInfo?.botDatabaseId === 0) set({ botInfo: null })
    }
  }

  return async function showDetails(selection: Selection, nodeType: TreeNodeType) {
    const { nodeId, node } = selection
    if (nodeType === 'server') return showServer(selection)
    if (nodeType === 'channel') return showChannel(selection)
    if (nodeType === 'spacer') return
    const mayBeBot = nodeType === 'bot' || bots.has(nodeId) || looksLikeMusicBot(node)
    if (mayBeBot && isServed('connection.getBotInfo')) await showClientOrBot(selection, nodeType)
    else await showClient(selection)
  }
}

/** Whether the chat goes along with what people select. */
const chatFollows = (setting: 'switchChannel' | 'switchClient') =>
  readSetting(`brondal.settings.chat.${setting}`)
