import type { PluginConnection } from '@brondal/plugin-host/plugin-context.ts'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type {
  ConnectionList,
  ConnectionState,
  ConnectRequest,
  DisconnectRequest,
  SetActiveConnection,
} from '@brondal/shared/connect/records.ts'
import type { SetAwayRequest } from '@brondal/shared/own-client/records.ts'
import type { Listeners } from '../application/listeners.ts'
import type { IncomingVoice, Session } from '../session/session.ts'
import type { Tab } from './core.ts'

// The operations of the connection registry, by subject. Each subject's factory lives in the file named above it.

// connect.ts
export type ConnectOperations = {
  /**
   * In the given tab, else in the active one, unless the request wants a new one. Each tab has one connect at a time, in
   * the order of the calls. Closing the tab ends them quietly.
   */
  connect(request: ConnectRequest, connectionId?: string): Promise<ConnectionState>
}

// disconnect.ts
export type DisconnectOperations = {
  /** Closes a tab, the active one unless another is named. */
  disconnect(request?: DisconnectRequest): Promise<ConnectionState>
  disconnectAll(): Promise<ConnectionState>
  /** Leaves every server without a word to the pages. */
  shutdown(): Promise<void>
  /** Takes a tab away whose connection has ended. Where it was the active one, the last other one is now. */
  removeTab(tab: Tab): void
}

// quit-message.ts
export type QuitMessageOperations = {
  getQuitMessage(): string
  /** Answers the message as it is kept. */
  setQuitMessage(message: string): Promise<string>
}

// tabs.ts
export type TabOperations = {
  listConnections(): ConnectionList
  /** As plugins name them, and as people see them. */
  listPluginConnections(): PluginConnection[]
  emitConnectionsChanged(): void
  getActiveConnectionId(): string | null
  setActive(request: SetActiveConnection): Promise<ConnectionList>
  /** Whoever follows the active tab learns where this one stands. */
  activateTab(tab: Tab): void
  handleSystemResume(): Promise<void>
}

// events.ts
export type EventOperations = {
  /** Opens a tab behind the others. Its session is not connected yet. */
  openTab(): Tab
}

// pins.ts
export type PinOperations = {
  /** Whatever `work` calls, and waits for, acts on this tab. Without an id it acts on the active one. */
  runWithPinnedConnection<Result>(connectionId: string | undefined, work: () => Result): Result
  /** The tab that the running work is pinned to. */
  currentInvokeConnectionId(): string | null

  /** The session of the call's tab: the pinned one, else the active one. Throws without it. */
  active(): Session
  tryActive(): Session | null
  /** Of a certain tab, or without an id of the call's. */
  trySession(connectionId?: string): Session | null
  /** Of the one tab that has this id, address or label. Throws when there is none, or more than one. */
  pluginSession(target: string): Session
}

// audio.ts
export type ConnectionAudioState = {
  inputMuted: boolean
  outputMuted: boolean
  /** The microphone was muted before the speakers were: it stays so when they come back. */
  micMutedBeforeDeafen: boolean
}
export type AudioOperations = {
  getActiveAudioState(): Pick<ConnectionAudioState, 'inputMuted' | 'outputMuted'>
  setActiveInputMuted(muted: boolean): void
  setActiveOutputMuted(muted: boolean): void
  getActiveMicMutedBeforeDeafen(): boolean
  setActiveMicMutedBeforeDeafen(muted: boolean): void
  isMicActiveElsewhere(): boolean
  /** The tab that people speak in. */
  getTransmitConnectionId(): string | null
  /** The tab that the sound devices serve: the one people speak in, else one to listen to. */
  getVoiceBindConnectionId(): string | null
  /** Whether people hear nothing of that tab. */
  isVoiceDeafened(): boolean

  audioForNewTab(): ConnectionAudioState
  muteOtherMicrophones(speaking: Tab): void
  /** People will speak in the new tab, unless they are silent in it. */
  takeMicrophone(tab: Tab): void
  /** The tab goes. Where it has never connected, people speak on where they did. */
  returnMicrophone(tab: Tab): void
  changeAudio(tab: Tab, change: Partial<ConnectionAudioState>): void
  isOwnTalking(): boolean
  syncActiveOwnTalking(): void
}

// away.ts
export type AwayOperations = {
  /** In this tab, else in the active one. */
  setAway(request: SetAwayRequest, connectionId?: string): Promise<void>
  /** In the active tab, whichever window asks. */
  isAway(): boolean
  applyAwayAudio(tab: Tab): void
  restoreAwayAudio(tab: Tab): void
}

// handlers.ts
export type RegistryHandlers = {
  /** Not of a tab whose speakers are muted. */
  onIncomingVoice: Listeners<[frame: IncomingVoice & { connectionId: string }]>
  onConnectionRemoved: Listeners<[connectionId: string]>
  /** Of any tab: what is muted, who is away, and whether there is a connection at all. */
  onAudioStateChanged: Listeners
  onActiveConnectionChanged: Listeners
  /** Twice for each connect: once people see the server, and once everybody on it is known. */
  onSessionConnected: Listeners<[connectionId: string]>
  /** Of the active tab. */
  onTreeChanged: Listeners<[tree: TreeNode[]]>
  /** The server finds nobody to hear our whisper. */
  onWhisperNoTargets: Listeners
  onOwnTalkingChanged: Listeners
}

/** The server tabs, each with its session. Pages and services reach every session through it. */
export type ConnectionService = ConnectOperations &
  DisconnectOperations &
  QuitMessageOperations &
  TabOperations &
  EventOperations &
  PinOperations &
  AudioOperations &
  AwayOperations &
  RegistryHandlers
