import type { UserInfo } from '@brondal/shared/info-panel/records.ts'
import { useEffect, useState } from 'react'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import { findNode, parseClientNumericId } from '../store/walk-tree.ts'

const ASK_EVERY_MS = 5000

/** The way to somebody and back in milliseconds, measured anew while people look at it. */
export function usePing({ id, ping: known }: Pick<UserInfo, 'id' | 'ping'>): number | null {
  const { ask } = useShownTab()
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  const [ping, setPing] = useState(known)

  useEffect(() => {
    setPing(known)
    const clientId = parseClientNumericId(id)
    if (!isConnected || clientId === null) return
    let isCurrent = true
    async function measure() {
      // The tree changes with every lamp: it is looked at only now.
      if (!findNode(useClientStore.getState().tree, id)) return
      const info = await ask('connection.getClientConnectionInfo', { clientId: clientId! }).catch(() => null)
      // 0 is what has not been measured yet.
      if (isCurrent && info?.pingMs) setPing(Math.round(info.pingMs))
    }
    measure()
    const timer = setInterval(measure, ASK_EVERY_MS)
    return () => {
      isCurrent = false
      clearInterval(timer)
    }
  }, [ask, id, known, isConnected])

  return ping
}
