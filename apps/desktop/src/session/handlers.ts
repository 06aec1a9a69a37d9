import type { SessionCore, SessionPart } from './core.ts'
import type { IncomingVoice } from './session.ts'

/** Whoever owns the session hears of some things directly. */
export function createHandlers({ followers }: SessionCore) {
  const [onIncomingVoice, emitIncomingVoice] = listenerPlace<[frame: IncomingVoice]>()
  const [onConnected, tellConnected] = listenerPlace<[], void | Promise<void>>()
  const [onWhisperNoTargets, emitWhisperNoTargets] = listenerPlace()
  const [onOwnTalkingChanged, emitOwnTalkingChanged] = listenerPlace<[talking: boolean]>()

  return {
    onIncomingVoice,
    emitIncomingVoice,
    onConnected,
    async emitConnected() {
      followers.tell('connected')
      await tellConnected()
    },
    onWhisperNoTargets,
    emitWhisperNoTargets,
    onOwnTalkingChanged,
    emitOwnTalkingChanged,
  } satisfies SessionPart
}

/** Holds one listener; the next one takes its place. */
function listenerPlace<Told extends unknown[] = [], Answer = void>() {
  let listener: ((...told: Told) => Answer) | undefined
  return [
    (next: (...told: Told) => Answer) => {
      listener = next
    },
    (...told: Told) => listener?.(...told),
  ] as const
}
