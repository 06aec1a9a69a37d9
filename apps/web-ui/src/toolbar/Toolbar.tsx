/*
 * Lays out the toolbar and decides which parts are shown or enabled. The connection state comes
 * from the store and goes down as `connected`, while the view preferences decide about the volume
 * slider. The parts read everything else from the store themselves.
 */
import type { MouseEvent, ReactNode } from 'react'
import { choose } from '../menus/menu.ts'
import { openViewContextMenu } from '../menus/view-context-menu.ts'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'
import { AwayButton } from './AwayButton.tsx'
import { HostButton } from './HostButton.tsx'
import { MasterVolumeToolbar } from './MasterVolumeToolbar.tsx'
import { SubscribeAllButton } from './SubscribeAllButton.tsx'
import { VoiceButtons } from './VoiceButtons.tsx'
import './toolbar.css'

/** `children` are the buttons of other subjects. */
export function Toolbar({ children }: { children?: ReactNode }) {
  const [{ showMasterVolume }] = useViewPreferences()
  // Each selector yields a boolean, so other changes of the store don't redraw the toolbar through
  // these two.
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  const isReconnecting = useClientStore((state) => state.connectionState === 'reconnecting')

  // Buttons, inputs and dialogs inside the toolbar keep the browser's own menu, which is why
  // `preventDefault` comes after the check. `closest` also covers a click on an icon within a
  // button.
  function openContextMenu(event: MouseEvent) {
    if ((event.target as Element).closest('button, input, dialog')) return
    event.preventDefault()
    choose(() => openViewContextMenu(event.clientX, event.clientY))
  }

  return (
    <div role="toolbar" className="toolbar" onContextMenu={openContextMenu}>
      {/* A server learns it as soon as it is back. */}
      <AwayButton connected={isConnected || isReconnecting} />
      <VoiceButtons connected={isConnected} />
      <hr />
      <SubscribeAllButton connected={isConnected} />
      {children}
      <span className="spacer" />
      {showMasterVolume && <MasterVolumeToolbar />}
      {isConnected && <HostButton />}
    </div>
  )
}
