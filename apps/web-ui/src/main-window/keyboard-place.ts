import { useEffect } from 'react'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'

/**
 * When a server can be written to and the keyboard is nowhere, or just came from choosing it, people write there. It is
 * also nowhere when the tab or the tree that had it has gone.
 */
export function useKeyboardInChat(): void {
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  const tabCount = useClientStore((state) => state.connections.length)
  const [{ channelTreePoppedOut }] = useViewPreferences()
  useEffect(() => {
    const { activeElement, body } = document
    const isFree = activeElement === body || activeElement?.closest('.server-tabs')
    if (connectionId && isConnected && isFree)
      useClientStore.setState(({ writingAsked }) => ({ writingAsked: writingAsked + 1 }))
  }, [connectionId, isConnected, tabCount, channelTreePoppedOut])
}
