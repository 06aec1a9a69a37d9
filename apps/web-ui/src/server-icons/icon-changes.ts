/*
 * Passes icon changes from one bridge subscription on to a set of listeners; it opens with the
 * first and closes when the last leaves.
 */
import type { ServerIconChanged } from '@brondal/shared/server-icons/records.ts'
import { brondalOn, isBrondalAvailable } from '../bridge/brondal.ts'

type Listener = (change: ServerIconChanged) => void

const listeners = new Set<Listener>()
let unsubscribe: (() => void) | undefined

/** Calls the listener when somebody uploads or deletes an icon of a server. All share one subscription. */
export function subscribeIconsChanged(listener: Listener): () => void {
  listeners.add(listener)
  ensureIpcSubscription()
  return () => {
    listeners.delete(listener)
    releaseIpcSubscriptionIfIdle()
  }
}

function ensureIpcSubscription() {
  // Without a bridge nothing is opened, and the next subscriber tries again.
  if (unsubscribe || !isBrondalAvailable()) return
  unsubscribe = brondalOn('serverIcons.changed', (change) => {
    for (const listener of listeners) {
      // A listener that throws is reported, and the others still hear of the change.
      try {
        listener(change)
      } catch (error) {
        reportError(error)
      }
    }
  })
}

function releaseIpcSubscriptionIfIdle() {
  if (listeners.size > 0) return
  unsubscribe?.()
  unsubscribe = undefined
}
