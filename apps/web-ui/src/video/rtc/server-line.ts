import type { EventPayload } from '@brondal/shared/messages/index.ts'
import { type AskTab, askTab, brondalOn } from '../../bridge/brondal.ts'
import { useClientStore } from '../../store/client-store.ts'

type RtcEvent =
  | 'media.rtcDescriptionReceived'
  | 'media.rtcIceCandidateReceived'
  | 'media.rtcStreamAssigned'
  | 'media.rtcStreamStateChanged'

type RtcEvents = { [Name in RtcEvent]: (payload: EventPayload<Name>) => void }

/** What is said to the server about the connection for pictures, and what it says. */
export function createServerLine() {
  let boundId: string | null = null
  /** By server tab: it is still to forget the last connection. */
  const resets = new Map<string | null, Promise<unknown>>()

  /** The tab that the pictures belong to, or else the one that is shown. */
  const tabId = () => boundId ?? useClientStore.getState().activeConnectionId
  const ask: AskTab = (name, ...payload) => askTab(tabId())(name, ...payload)

  return {
    bind(connectionId: string | null) {
      boundId = connectionId
    },
    boundId: () => boundId,
    ask,

    /** The server forgets the connection. Whatever it says until then is about that one. */
    reset() {
      const id = tabId()
      const reset = ask('media.resetRtcSession')
        .catch(() => {})
        .then(() => {
          if (resets.get(id) === reset) resets.delete(id)
        })
      resets.set(id, reset)
    },
    hasReset: () => resets.get(tabId()) ?? Promise.resolve(),

    follow(handlers: RtcEvents, signal: AbortSignal) {
      for (const name of Object.keys(handlers) as RtcEvent[]) {
        const handle = handlers[name] as (payload: { connectionId: string }) => void
        const unsubscribe = brondalOn(name, (payload) => {
          const id = tabId()
          if (id !== null && payload.connectionId !== id) return
          if (!resets.has(id)) handle(payload)
        })
        signal.addEventListener('abort', () => unsubscribe())
      }
    },
  }
}
