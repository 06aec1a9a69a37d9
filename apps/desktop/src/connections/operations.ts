import type {
  ServerTabs,
  TabAudio,
  TabAway,
  TabConnections,
  TabList,
  TabSessions,
} from '../session/server-tabs.ts'
import type { Tab } from './core.ts'

// What the files of the registry ask of each other, beside what everybody asks. Each stands under the file that answers.

export type ConnectionAudioState = {
  inputMuted: boolean
  outputMuted: boolean
  /** The microphone was muted before the speakers were: it stays so when they come back. */
  micMutedBeforeDeafen: boolean
}

// disconnect.ts
export type DisconnectOperations = Pick<TabConnections, 'disconnect' | 'disconnectAll' | 'shutdown'> & {
  /** Takes a tab away whose connection has ended. Where it was the active one, the last other one is now. */
  removeTab(tab: Tab): void
}

// tabs.ts
export type TabOperations = TabList &
  Pick<TabConnections, 'handleSystemResume'> & {
    emitConnectionsChanged(): void
    /** Whoever follows the active tab learns where this one stands. */
    activateTab(tab: Tab): void
  }

// events.ts
export type EventOperations = {
  /** Opens a tab behind the others. Its session is not connected yet. */
  openTab(): Tab
}

// pins.ts
export type PinOperations = TabSessions & {
  /** The tab that the running work is pinned to. */
  currentInvokeConnectionId(): string | null
}

// audio.ts
export type AudioOperations = TabAudio & {
  audioForNewTab(): ConnectionAudioState
  muteOtherMicrophones(speaking: Tab): void
  /** People will speak in the new tab, unless they are silent in it. */
  takeMicrophone(tab: Tab): void
  /** The tab goes. Where it has never connected, people speak on where they did. */
  returnMicrophone(tab: Tab): void
  changeAudio(tab: Tab, change: Partial<ConnectionAudioState>): void
  syncActiveOwnTalking(): void
}

// away.ts
export type AwayOperations = TabAway & {
  applyAwayAudio(tab: Tab): void
  restoreAwayAudio(tab: Tab): void
}

/** The registry of server tabs as its own files see it. */
export type ConnectionService = ServerTabs &
  DisconnectOperations &
  TabOperations &
  EventOperations &
  PinOperations &
  AudioOperations &
  AwayOperations
