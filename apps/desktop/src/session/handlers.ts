import type { EventLogLevel } from '@brondal/shared/records/tree-info.ts'
import type { HandlerOperations, IncomingText, IncomingVoice } from './operations.ts'

/** Whoever owns the session hears of some things directly. */
export function createHandlers(): HandlerOperations {
  const [onIncomingText, emitIncomingText] = listenerPlace<[message: IncomingText]>()
  const [onIncomingVoice, emitIncomingVoice] = listenerPlace<[frame: IncomingVoice]>()
  const [onEventLog, emitEventLog] = listenerPlace<[text: string, level: EventLogLevel]>()
  const [onConnected, tellConnected] = listenerPlace<[], void | Promise<void>>()
  const [onWhisperNoTargets, emitWhisperNoTargets] = listenerPlace()
  const [onOwnTalkingChanged, emitOwnTalkingChanged] = listenerPlace<[talking: boolean]>()

  return {
    onIncomingText,
    emitIncomingText,
    onIncomingVoice,
    emitIncomingVoice,
    onEventLog,
    emitEventLog,
    onConnected,
    emitConnected: async () => tellConnected(),
    onWhisperNoTargets,
    emitWhisperNoTargets,
    onOwnTalkingChanged,
    emitOwnTalkingChanged,
  }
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
