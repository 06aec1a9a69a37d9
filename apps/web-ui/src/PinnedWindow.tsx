import { type ComponentType, useEffect } from 'react'
import { readPinnedConnectionIdFromHash, useCloseWhenPinnedConnectionEnds } from './page/pinned-window.ts'
import { RemountOnHashChange } from './page/RemountOnHashChange.tsx'
import { useClientStore } from './store/client-store.ts'

/**
 * A view in a window that belongs to one server tab, and closes with it. The window is used again for other tabs: the
 * view then begins anew.
 */
export const inPinnedWindow = (View: ComponentType): ComponentType =>
  function PinnedWindow() {
    return (
      <RemountOnHashChange>
        <Pinned View={View} />
      </RemountOnHashChange>
    )
  }

function Pinned({ View }: { View: ComponentType }) {
  const connectionId = readPinnedConnectionIdFromHash()
  const shownId = useClientStore((state) => state.activeConnectionId)
  useCloseWhenPinnedConnectionEnds(connectionId)
  useEffect(() => {
    // What the view needs, it asks for itself. The rest, such as the tree, may take its time.
    useClientStore
      .getState()
      .bootstrap()
      .catch(() => {})
  }, [])
  return (!connectionId || connectionId === shownId) && <View />
}
