/*
 * Asks the server of the shown connection what may be sent and keeps the latest answer in React
 * state. Each connection starts from a default that allows both kinds; one request goes out at
 * once and another three seconds later, and a change event can replace the state in between or
 * afterwards.
 */
import type { VideoBroadcastPermissions } from '@brondal/shared/video/records.ts'
import { useEffect, useState } from 'react'
import { brondalOn } from '../../bridge/brondal.ts'
import { useClientStore } from '../../store/client-store.ts'
import { fetchVideoPermissions } from './server-rates.ts'

/** The server tells some permissions a moment after the connection. */
const ASK_AGAIN_AFTER_MS = 3000
const UNKNOWN: VideoBroadcastPermissions = { screen: true, camera: true, maxKbps: null }

/** What people may send to the shown server. */
export function useVideoPermissions(): VideoBroadcastPermissions {
  const connectionId = useClientStore(({ connectionState, activeConnectionId }) =>
    connectionState === 'connected' ? activeConnectionId : null,
  )
  const [permissions, setPermissions] = useState(UNKNOWN)

  useEffect(() => {
    setPermissions(UNKNOWN)
    if (!connectionId) return
    // Cleanup clears this, so that an answer still on its way cannot overwrite the state of the
    // next connection.
    let isShown = true
    const ask = async () => {
      const answer = await fetchVideoPermissions(connectionId)
      if (isShown && answer) setPermissions(answer)
    }
    void ask()
    const timer = setTimeout(ask, ASK_AGAIN_AFTER_MS)
    const unsubscribe = brondalOn(
      'media.videoPermissionsChanged',
      ({ connectionId: changedId, ...latest }) => {
        if (changedId === connectionId) setPermissions(latest)
      },
    )
    return () => {
      isShown = false
      unsubscribe()
      clearTimeout(timer)
    }
  }, [connectionId])
  return permissions
}
