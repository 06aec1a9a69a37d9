import type { Followers } from './followers.ts'
import type { IncomingVoice, TabSession } from './session.ts'

/**
 * A session as its own parts see it. They are functions on it, and keep what they need with `keptForConnection`. They
 * call each other directly: `service` is for whoever is not a part.
 */
export type SessionCore = TabSession & {
  followers: Followers
  tab: ReturnType<typeof createTabListeners>
}

/** The tab that owns a session hears of some things directly. */
export function createTabListeners() {
  return {
    incomingVoice: listenerPlace<[frame: IncomingVoice]>(),
    connected: listenerPlace<[], void | Promise<void>>(),
    strayed: listenerPlace(),
    whisperNoTargets: listenerPlace(),
    ownTalkingChanged: listenerPlace<[talking: boolean]>(),
  }
}

/** Holds one listener; the next one takes its place. */
function listenerPlace<Told extends unknown[] = [], Answer = void>() {
  let listener: ((...told: Told) => Answer) | undefined
  return {
    listen(next: (...told: Told) => Answer) {
      listener = next
    },
    tell: (...told: Told) => listener?.(...told),
  }
}
