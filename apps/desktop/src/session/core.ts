import type { Followers } from './followers.ts'
import type { TabSession } from './session.ts'
import type { TabListeners } from './tab-listeners.ts'

/**
 * A session as its own parts see it. They are functions on it, and keep what they need with `keptForConnection`. They
 * call each other directly: `service` is for whoever is not a part.
 */
export type SessionCore = TabSession & {
  followers: Followers
  tab: TabListeners
}
