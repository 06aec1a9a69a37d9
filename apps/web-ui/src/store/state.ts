import type { ChatTabId } from '@brondal/shared/chat/conversation-id.ts'
import type { ConnectUrlInfo } from '@brondal/shared/connect/connect-url.ts'
import type { Bookmark, SaveBookmark } from '@brondal/shared/records/bookmarks-servers.ts'
import type { ChatMessage, WhisperTarget } from '@brondal/shared/records/chat.ts'
import type {
  ConnectionList,
  ConnectionState,
  ConnectionTabInfo,
  ConnectRequest,
  DisconnectNotice,
  PokeReceived,
} from '@brondal/shared/records/connection.ts'
import type { ForumIdentity } from '@brondal/shared/records/forum.ts'
import type { VoiceState } from '@brondal/shared/records/identity-voice-state.ts'
import type { BotInfo } from '@brondal/shared/records/music-bots.ts'
import type {
  ChannelInfo,
  EventLogEntry,
  ServerInfo,
  TreeNode,
  UserInfo,
} from '@brondal/shared/records/tree-info.ts'
import type { ClientAudio } from '../audio/client-audio.ts'
import type { ClientAudioSettings } from '../audio/client-volume.ts'

export type { ChatTabId, ConnectUrlInfo }

export type ChatUiSnapshot = {
  chatTabs: ChatTabId[]
  chatTabLabels: Record<ChatTabId, string>
  unreadChatTabs: ChatTabId[]
  activeChatChannelId: ChatTabId | null
}

/** What the partner of a private chat does. It is forgotten a few seconds after `updatedAt`. */
export type PrivateChatStatusEntry = {
  nickname: string
  status: 'composing' | 'closed'
  updatedAt: number
}
export type ChannelPasswordRequest = { channelId: string; channelName: string }
export type KickRequest = { clientId: number; nickname: string; reasonId: 4 | 5; connectionId: string | null }
export type BanRequest = {
  clientId?: number
  uniqueId?: string
  nickname: string
  connectionId: string | null
}
export type AdminToolRequest = {
  mode:
    | 'tempPasswords'
    | 'inbox'
    | 'complaints'
    | 'serverLog'
    | 'complaintForm'
    | 'offlineMessageForm'
    | 'permissionOverview'
  targetDatabaseId?: number
  targetName?: string
  targetUid?: string
  targetChannelId?: number
}
export type ClientTarget = { clientId: number; nickname: string }
export type VolumeDialogTarget = ClientTarget & { uniqueId: string | null }

/** The active server tab as the main process reports it. Replaced as a whole when the active tab changes. */
export type ActiveTabState = ChatUiSnapshot & {
  connectionState: ConnectionState
  statusText: string
  /** false, true (away without a message) or the away message. */
  away: boolean | string
  tree: TreeNode[]
  selectedNodeId: string | null
  selectedNodeIds: string[]
  serverInfo: ServerInfo | null
  channelInfo: ChannelInfo | null
  userInfo: UserInfo | null
  botInfo: BotInfo | null
  /** The messages of the conversation that is shown. */
  chatMessages: ChatMessage[]
  privateChatStatusByChannel: Record<ChatTabId, PrivateChatStatusEntry>
  clientAudio: ClientAudio
}

export type WindowState = {
  connections: ConnectionTabInfo[]
  activeConnectionId: string | null
  chatByConnection: Record<string, ChatUiSnapshot>
  collapsedTreeNodes: string[]
  /** How often people opened a conversation in order to write there. */
  writingAsked: number
  /** Newest first, at most 200. */
  eventLog: EventLogEntry[]
  forumIdentity: ForumIdentity | null
  forumBadgesRevision: number
  bookmarks: Bookmark[]
  voiceState: VoiceState
  recording: boolean
  unreadOfflineMessages: number
}

export type DialogState = {
  connectDialogOpen: boolean
  bookmarkDialogOpen: boolean
  bookmarkFocusId: string | null
  whisperListsDialogOpen: boolean
  contactsDialogOpen: boolean
  contactsDialogFocusUniqueId: string | null
  uiToast: string | null
  channelPasswordRequest: ChannelPasswordRequest | null
  /** Why the last password was refused; shown in the dialog. */
  channelPasswordError: string | null
  pokeSendTarget: ClientTarget | null
  kickRequest: KickRequest | null
  banRequest: BanRequest | null
  receivedPokes: PokeReceived[]
  disconnectNotice: (DisconnectNotice & { connectionId?: string }) | null
  banListOpen: boolean
  adminTool: AdminToolRequest | null
  clientDbListOpen: boolean
  privilegeKeyManagerOpen: boolean
  privilegeKeyUseOpen: boolean
  privilegeKeyPrompts: { connectionId: string; serverName: string }[]
  aboutOpen: boolean
  changelogOpen: boolean
  inviteFriendOpen: boolean
  inviteFriendChannelId: string | null
  problemReportOpen: boolean
  featureRequestOpen: boolean
  spatial3dOpen: boolean
  serverConnectionInfoOpen: boolean
  clientConnectionInfoTarget: ClientTarget | null
  queryManageOpen: boolean
  echoTestOpen: boolean
  echoTestActive: boolean
  volumeDialogTarget: VolumeDialogTarget | null
  channelDescriptionPreview: { channelId: string; text: string; connectionId: string | null } | null
}

type SetOpen = (open: boolean) => void

export type DialogActions = {
  setConnectDialogOpen: SetOpen
  setBookmarkDialogOpen(open: boolean, focusBookmarkId?: string): void
  setWhisperListsDialogOpen: SetOpen
  setContactsDialogOpen(open: boolean, focusUniqueId?: string): void
  setBanListOpen: SetOpen
  setClientDbListOpen: SetOpen
  setPrivilegeKeyManagerOpen: SetOpen
  setPrivilegeKeyUseOpen: SetOpen
  setAboutOpen: SetOpen
  setChangelogOpen: SetOpen
  setProblemReportOpen: SetOpen
  setFeatureRequestOpen: SetOpen
  setSpatial3dOpen: SetOpen
  setServerConnectionInfoOpen: SetOpen
  setQueryManageOpen: SetOpen
  setInviteFriendOpen(open: boolean, channelId?: string): void
  setAdminTool(tool: AdminToolRequest | null): void
  setUnreadOfflineMessages(count: number): void
  dismissPrivilegeKeyPrompt(connectionId: string): void
  setClientConnectionInfoTarget(target: ClientTarget | null): void
  setEchoTestOpen: SetOpen
  setEchoTestActive(active: boolean): void
  setRecording(recording: boolean): void
  openVolumeDialog(target: VolumeDialogTarget): void
  clearVolumeDialog(): void
  setChannelDescriptionPreview(channelId: string, text: string | null, connectionId?: string): void
  showToast(message: string): void
  clearChannelPasswordRequest(): void
  clearPokeSendTarget(): void
  clearKickRequest(): void
  clearBanRequest(): void
  clearDisconnectNotice(): void
  clearReceivedPokes(): void
  openPokeSend(target: ClientTarget): void
}

export type ConnectionActions = {
  bootstrap(): Promise<void>
  connect(request: ConnectRequest & { skipNicknamePrompt?: boolean }): Promise<void>
  disconnect(connectionId?: string): Promise<void>
  disconnectAll(): Promise<void>
  setActiveConnection(connectionId: string): Promise<void>
  reloadActiveConnectionUi(list?: ConnectionList): Promise<void>
  applyConnectUrl(info: Omit<ConnectUrlInfo, 'raw'>): Promise<void>
  connectBookmark(bookmark: Bookmark, options?: { newTab?: boolean }): Promise<void>
  addCurrentServerBookmark(): Promise<void>
  saveBookmark(bookmark: SaveBookmark): Promise<void>
  deleteBookmark(id: string): Promise<void>
  pushLocalEvent(text: string, level?: 'info' | 'warn' | 'error'): void
  loginForum(username: string, password: string): Promise<void>
}

export type TreeActions = {
  selectNode(nodeId: string, nodeType: TreeNode['type']): Promise<void>
  toggleNodeSelection(nodeId: string): void
  addNodesToSelection(nodeIds: string[]): void
  refreshBot(): Promise<void>
  setTreeNodeCollapsed(nodeId: string, collapsed: boolean): void
  collapseAllTreeChannels(): void
  expandAllTreeChannels(): void
  joinChannel(channelId: string, password?: string): Promise<void>
  resolveMoveClientIds(node: TreeNode): number[]
  moveClientsToChannel(clientIds: number[], channelId: string, password?: string): Promise<void>
  moveChannelsInTree(
    channelIds: string[],
    targetChannelId: string,
    mode: 'before' | 'after' | 'child',
  ): Promise<void>
}

export type ChatActions = {
  /** Answers whether the line has gone out. */
  sendChat(text: string): Promise<boolean>
  activateChat(tabId: ChatTabId): Promise<void>
  closeChat(tabId: ChatTabId): void
  closeAllChats(): void
  clearChat(tabId?: ChatTabId): Promise<void>
  /** Shows a conversation that may not be open yet. */
  openChat(tabId: ChatTabId, label?: string): Promise<void>
  /** Shows a conversation, ready to write there. */
  writeInChat(tabId: ChatTabId, label?: string): Promise<void>
}

export type VoiceActions = {
  toggleMuted(): Promise<void>
  setMuted(muted: boolean, options?: { playSound?: boolean }): Promise<void>
  toggleDeafened(): Promise<void>
  setAway(state: boolean | string, options?: { all?: boolean }): Promise<void>
  toggleAway(): Promise<void>
  setVoiceMode(voiceActivation: boolean, pushToTalk: boolean, threshold: number): Promise<void>
  toggleWhisper(target?: Pick<WhisperTarget, 'userId' | 'nickname'>): Promise<void>
  setClientLocalAudio(clientId: number, patch: Partial<ClientAudioSettings>, uniqueId?: string): void
  applyContactLocalMute(uniqueId: string, muted: boolean): void
}

export type BotActions = {
  controlBot(action: 'play' | 'pause' | 'stop' | 'next' | 'previous'): Promise<void>
  setBotVolume(volume: number): Promise<void>
  seekBot(position: number): Promise<void>
  selectBotTrack(trackId: number): Promise<void>
  removeBotSong(trackId: number): Promise<void>
}

export type ModerationActions = {
  confirmKickRequest(reason: string): Promise<void>
  confirmBanRequest(reason: string, durationSeconds: number): Promise<void>
  copyInviteLink(channelId?: string): Promise<void>
  /** Carries out one entry of a context menu. */
  handleContextAction(actionId: string, node: TreeNode): Promise<void>
}

export type ClientState = ActiveTabState & WindowState & DialogState
export type ClientActions = DialogActions &
  ConnectionActions &
  TreeActions &
  ChatActions &
  VoiceActions &
  BotActions &
  ModerationActions
export type ClientStore = ClientState & ClientActions

export type SetClientState = (
  change: Partial<ClientState> | ((state: ClientStore) => Partial<ClientState>),
) => void
export type GetClientState = () => ClientStore
