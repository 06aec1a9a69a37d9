import { useEffect, useState } from 'react'
import { readPinnedConnectionIdFromHash, useCloseWhenPinnedConnectionEnds } from '../page/pinned-window.ts'
import { RemountOnHashChange } from '../page/RemountOnHashChange.tsx'
import { useClientStore } from '../store/client-store.ts'
import { IconViewerDialog } from './IconViewerDialog.tsx'

export function IconViewerWindow() {
  return (
    <RemountOnHashChange>
      <ViewerOfShownServer />
    </RemountOnHashChange>
  )
}

/**
 * Opened from the main window, it shows the icons of whatever server that shows, and begins anew with each. An icon is
 * picked for the server of a tab, and the window closes with that.
 */
function ViewerOfShownServer() {
  const [isReady, setReady] = useState(false)
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const isConnected = useClientStore(({ connectionState }) => connectionState === 'connected')
  useCloseWhenPinnedConnectionEnds(readPinnedConnectionIdFromHash())

  useEffect(() => {
    const bootstrap = useClientStore.getState().bootstrap()
    // Without a server people read that there is none.
    bootstrap.catch(() => {}).then(() => setReady(true))
  }, [])

  return isReady && <IconViewerDialog key={`${connectionId} ${isConnected}`} />
}
