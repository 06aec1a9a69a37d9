import { type AskTab, askTab } from '../bridge/brondal.ts'
import { holdLettersForWindow } from './hand-over.ts'
import type { GetClientState, SetClientState } from './subject.ts'

/**
 * A server tab as somebody began to use it. What they ask is about this tab, however fast they go to the next one, and
 * an answer that comes after that changes nothing that is shown.
 */
export type ServerTab = {
  connectionId: string | null
  ask: AskTab
  isShown(): boolean
  /** Changes the store while the tab is shown. */
  show: SetClientState
}

export function createServerTab(
  connectionId: string | null,
  set: SetClientState,
  get: GetClientState,
): ServerTab {
  const isShown = () => get().activeConnectionId === connectionId
  return {
    connectionId,
    isShown,
    ask(name, ...payload) {
      // People type on for the window that they have asked for.
      if (/^app\.open\w+Window$/.test(name)) holdLettersForWindow()
      return askTab(connectionId)(name, ...payload)
    },
    show(change) {
      if (isShown()) set(change)
    },
  }
}
