import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { Application } from '../application/application.ts'
import type { SessionFollower } from '../session/followers.ts'
import type { TabNews } from '../session/server-tabs.ts'
import type { TabSession } from '../session/session.ts'
import type { Tell } from '../windows/broadcast.ts'
import type { Turns } from './microphone.ts'

/** One server tab. Its session lives as long as it does, through all its connections. */
export type Tab = {
  id: string
  session: TabSession
  loggedState?: ConnectionState
  /** How the server was called when it last said so. */
  names?: { label: string; address: string }
  /** The newest connect that people asked for here, until it has ended. The next one waits for that. */
  connecting?: { host: string; ended: Promise<void> }
  /** The server was lost, and people are not yet back where they were. */
  isLost?: boolean
  /** While people look for another server and are still on this one. Aborted when they stay. */
  staying?: AbortController
  /** Aborted as soon as the tab is to close, while its session still says goodbye. */
  closing: AbortController
}

/**
 * The server tabs, and all that is known of them together. What is done with them are functions on it, which call each
 * other directly: `service.ts` is for other folders.
 */
export type TabRegistry = {
  application: Application
  broadcast: Tell
  /** Whoever follows the session of each tab. */
  followers: readonly SessionFollower[]
  /** What other services hear directly. */
  news: TabNews

  /** The open ones by their ids, in the order in which people see them. */
  tabs: Map<string, Tab>
  /** The one that people look at. */
  activeTab: Tab | null
  /** Which tab has the microphone, and what is muted in each. Only `audio.ts` changes it, and tells the servers. */
  turns: Turns
  /** In the tab that the sound devices serve, as others were told last. */
  isOwnTalking: boolean
}
