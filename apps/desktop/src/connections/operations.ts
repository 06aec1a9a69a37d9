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
  /** People hear nothing of that tab. */
  isDeafened(tab: Tab): boolean
  /** Of a tab that opens, or has gone. */
  openAudio(tab: Tab): void
  closeAudio(tab: Tab): void
  /** To a new connection of the tab. */
  introduceAudio(tab: Tab): void
  /** People have gone away in that tab, or have come back. */
  followAway(tab: Tab): void
  syncActiveOwnTalking(): void
}

/** The registry of server tabs as its own files see it. */
export type ConnectionService = ServerTabs &
  DisconnectOperations &
  TabOperations &
  EventOperations &
  PinOperations &
  AudioOperations &
  TabAway
