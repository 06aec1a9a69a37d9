import { useEffect } from 'react'
import { useClientStore } from '../store/client-store.ts'

/** When a server can be written to and the keyboard is nowhere, or just came from choosing it, people write there. */
export function useKeyboardInChat(): void {
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  useEffect(() => {
    const { activeElement, body } = document
    const isFree = activeElement === body || activeElement?.closest('.server-tabs')
    if (connectionId && isConnected && isFree)
      useClientStore.setState(({ writingAsked }) => ({ writingAsked: writingAsked + 1 }))
  }, [connectionId, isConnected])
}
