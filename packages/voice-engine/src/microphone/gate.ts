import type { Opening } from '../messages.ts'
import { type Listeners, without } from './listeners.ts'

/** Stands last before others hear anything, and knows who does. */
export function createGate() {
  /** None while it is closed. They were chosen by somebody who had read so many lines of the server's news. */
  let open: (Listeners & { linesRead: number }) | null = null
  let lastClosing = 0
  /** The line of the server's news that told of the last leaving with a client id. */
  const leavings = new Map<number, number>()

  return {
    listeners: (): Listeners | null => open,

    /** What was decided before the last closing opens nothing. */
    open({ audience, decision }: Opening, linesRead: number): boolean {
      if (decision < lastClosing) return false
      const hasLeft = (clientId: number) => linesRead < (leavings.get(clientId) ?? 0)
      open = { audience: without(audience, hasLeft), linesRead }
      return true
    },

    close(closing: number): void {
      lastClosing = closing
      open = null
    },

    left(clientId: number, line: number): void {
      leavings.set(clientId, line)
      // Whoever has the id since may be the one who was meant.
      if (open && open.linesRead < line) open.audience = without(open.audience, (id) => id === clientId)
    },

    /** Another server counts its lines from 1. */
    forgetLeavings: () => leavings.clear(),
  }
}
