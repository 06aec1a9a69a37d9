import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { useEffect } from 'react'
import { brondalOn, isBrondalAvailable } from '../bridge/brondal.ts'
import { routeParameters } from './window-route.ts'

/** The server tab that this window belongs to, whatever tab the main window shows. */
export function readPinnedConnectionIdFromHash(fragment = window.location.hash): string | undefined {
  return routeParameters(fragment).get('connectionId')?.trim() || undefined
}

/** Closes this window when its server tab is gone. A reconnect keeps it open. */
export function useCloseWhenPinnedConnectionEnds(connectionId: string | undefined): void {
  const pinnedId = connectionId?.trim()
  useEffect(() => {
    if (!pinnedId || !isBrondalAvailable()) return
    let closed = false
    function closeUnlessAlive(state: ConnectionState | undefined) {
      if (closed || (state && state !== 'disconnected' && state !== 'error')) return
      closed = true
      window.close()
    }
    const subscriptions = [
      brondalOn('connection.tabsChanged', ({ connections }) =>
        closeUnlessAlive(connections.find(({ id }) => id === pinnedId)?.state),
      ),
      brondalOn('connection.stateChanged', ({ connectionId: id, state }) => {
        if (id === pinnedId) closeUnlessAlive(state)
      }),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [pinnedId])
}
