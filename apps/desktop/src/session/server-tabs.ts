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
import type { IncomingVoice, Session } from './session.ts'

/** The server tabs as subjects find them. `connections/service.ts` names the function behind each of these. */
export type ServerTabs = TabConnections & TabList & TabSessions & TabAudio & TabAway & TabNews

type TabConnections = {
  /**
   * In the given tab, else in the active one, unless the request wants a new one. Each tab has one connect at a time, in
   * the order of the calls. Closing the tab ends them quietly.
   */
  connect(request: ConnectRequest, connectionId?: string): Promise<ConnectionState>
  /** Closes a tab, the active one unless another is named. */
  disconnect(request?: DisconnectRequest): Promise<ConnectionState>
  disconnectAll(): Promise<ConnectionState>
  /** Leaves every server without a word to the pages. */
  shutdown(): Promise<void>
  getQuitMessage(): string
  /** Answers the message as it is kept. */
  setQuitMessage(message: string): Promise<string>
  handleSystemResume(): Promise<void>
}

type TabList = {
  listConnections(): ConnectionList
  /** As plugins name them, and as people see them. */
  listPluginConnections(): PluginConnection[]
  getActiveConnectionId(): string | null
  setActive(request: SetActiveConnection): Promise<ConnectionList>
}

type TabSessions = {
  /** Whatever `work` calls, and waits for, acts on this tab. Without an id it acts on the active one. */
  runWithPinnedConnection<Result>(connectionId: string | undefined, work: () => Result): Result
  /** The session of the call's tab: the pinned one, else the active one. Throws without it. */
  active(): Session
  tryActive(): Session | null
  /** Of a certain tab, or without an id of the call's. */
  trySession(connectionId?: string): Session | null
  /** Of the one tab that has this id, address or label. Throws when there is none, or more than one. */
  pluginSession(target: string): Session
}

type TabAudio = {
  getActiveAudioState(): { inputMuted: boolean; outputMuted: boolean }
  setActiveInputMuted(muted: boolean): void
  setActiveOutputMuted(muted: boolean): void
  isMicActiveElsewhere(): boolean
  /** The tab that has the microphone, also while nobody is heard there. Empty before there is one. */
  getMicrophoneConnectionId(): string
  /** The tab that people speak in. */
  getTransmitConnectionId(): string | null
  /** The tab that the sound devices serve: the one people speak in, else one to listen to. */
  getVoiceBindConnectionId(): string | null
  /** Whether people hear nothing of that tab. */
  isVoiceDeafened(): boolean
  isOwnTalking(): boolean
}

type TabAway = {
  /** In this tab, else in the active one. */
  setAway(request: SetAwayRequest, connectionId?: string): Promise<void>
  /** In the active tab, whichever window asks. */
  isAway(): boolean
}

export type TabNews = {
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
