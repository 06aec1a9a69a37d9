import type { MouseEvent } from 'react'
import { openViewContextMenu } from '../main-window/view-context-menu.ts'
import { choose } from '../menu-bar/menu.ts'
import { useClientStore } from '../store/client-store.ts'
import { AwayButton } from './AwayButton.tsx'
import './toolbar.css'

export function Toolbar() {
  const isConnected = useClientStore((state) => state.connectionState === 'connected')

  function openContextMenu(event: MouseEvent) {
    if ((event.target as Element).closest('button, input, dialog')) return
    event.preventDefault()
    choose(() => openViewContextMenu(event.clientX, event.clientY))
  }

  return (
    <div role="toolbar" className="toolbar" onContextMenu={openContextMenu}>
      <AwayButton connected={isConnected} />
    </div>
  )
}
