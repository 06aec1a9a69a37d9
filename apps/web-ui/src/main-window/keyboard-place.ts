import { useEffect, useRef } from 'react'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'
import { findOwnChannelId } from '../store/walk-tree.ts'

/** Where a click puts the keyboard, but nobody uses it. */
const CHOSEN_FROM = '.server-tabs *, [role="tree"]'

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
  const isClicking = useRef(false)
  useEffect(() => {
    const closing = new AbortController()
    const note = ({ type }: Event) => {
      isClicking.current = type === 'pointerdown'
    }
    for (const type of ['pointerdown', 'keydown'])
      window.addEventListener(type, note, { capture: true, signal: closing.signal })
    return () => closing.abort()
  }, [])

  useEffect(() => {
    const { activeElement, body } = document
    const isFree = activeElement === body || (isClicking.current && activeElement?.matches(CHOSEN_FROM))
    if (connectionId && isConnected && isFree) useClientStore.getState().askToWrite()
  }, [connectionId, isConnected, ownChannelId, tabCount, channelTreePoppedOut])
}
