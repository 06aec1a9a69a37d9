import { useEffect } from 'react'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'
import { findOwnChannelId } from '../store/walk-tree.ts'

/** Where a click has put the keyboard, but nobody uses it. */
const CLICKED = '.server-tabs *, [role="tree"]:not(:focus-visible)'

/**
 * When people come to a server or into a channel and the keyboard is nowhere, or just came from choosing that, they write
 * there. It is also nowhere when the tab or the tree that had it has gone.
 */
export function useKeyboardInChat(): void {
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  const ownChannelId = useClientStore((state) => findOwnChannelId(state.tree))
  const tabCount = useClientStore((state) => state.connections.length)
  const [{ channelTreePoppedOut }] = useViewPreferences()
  useEffect(() => {
    const { activeElement, body } = document
    const isFree = activeElement === body || activeElement?.matches(CLICKED)
    if (connectionId && isConnected && isFree)
      useClientStore.setState(({ writingAsked }) => ({ writingAsked: writingAsked + 1 }))
  }, [connectionId, isConnected, ownChannelId, tabCount, channelTreePoppedOut])
}
