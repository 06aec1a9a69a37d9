import { useEffect, useState } from 'react'
import { askTab, brondalInvoke } from '../bridge/brondal.ts'
import { useClientStore } from '../store/client-store.ts'

const PING_EVERY_MS = 5000

/** The time that a message takes to the server and back. Without a client id nobody asks. */
export function useOwnPing(clientId: number | null): number | null {
  const [pingMs, setPingMs] = useState<number | null>(null)
  const connectionId = useClientStore((state) => state.activeConnectionId)
  useEffect(() => {
    if (clientId === null) return
    let isCurrent = true
    async function ask() {
      const info = await askTab(connectionId)('connection.getClientConnectionInfo', { clientId: clientId! })
      // The server has not measured it yet.
      if (info && isCurrent) setPingMs(info.pingMs || null)
    }
    const poll = () => ask().catch(() => isCurrent && setPingMs(null))
    poll()
    const timer = setInterval(poll, PING_EVERY_MS)
    return () => {
      isCurrent = false
      clearInterval(timer)
      setPingMs(null)
    }
  }, [connectionId, clientId])
  return pingMs
}

/** The unique id that people have on the server. */
export function useOwnUniqueId(isWanted: boolean): string {
  const [uniqueId, setUniqueId] = useState('')
  useEffect(() => {
    if (!isWanted) return
    let isCurrent = true
    brondalInvoke('identities.getActive').then(
      (identity) => isCurrent && setUniqueId(identity.uniqueId?.trim() ?? ''),
      () => {},
    )
    return () => {
      isCurrent = false
      setUniqueId('')
    }
  }, [isWanted])
  return uniqueId
}
