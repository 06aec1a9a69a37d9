import type { IncomingVoice } from './session.ts'

export type TabListeners = ReturnType<typeof createTabListeners>

/** The tab that owns a session hears of some things directly. */
export function createTabListeners() {
  return {
    incomingVoice: listenerPlace<[frame: IncomingVoice]>(),
    connected: listenerPlace<[], void | Promise<void>>(),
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
