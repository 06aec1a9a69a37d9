/*
 * Draws a toolbar button from what the shown server's info says about its host button, or nothing
 * where that holds no web address. A click passes the address to `app.openUrlPreview`.
 */
import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { choose } from '../menus/menu.ts'
import { Picture } from '../pictures/Picture.tsx'
import { isServerImage } from '../pictures/unasked.ts'
import { useClientStore } from '../store/client-store.ts'
import { ToolbarIconButton } from './ToolbarIconButton.tsx'

/** Leads to the web page that the shown server names. */
export function HostButton() {
  const server = useClientStore((state) => state.serverInfo)
  const connectionId = useClientStore((state) => state.activeConnectionId)
  // Holds the address that failed instead of a flag, so another picture still gets its try.
  const [missingPicture, setMissingPicture] = useState('')
  const url = server?.hostButtonUrl?.trim() ?? ''
  const picture = server?.hostButtonIconUrl ?? ''
  if (!/^https?:\/\//i.test(url)) return null

  return (
    <ToolbarIconButton
      icon="client-warning_external_link"
      title={server?.hostButtonTooltip?.trim() || url}
      onClick={() => choose(() => brondalInvoke('app.openUrlPreview', url))}
    >
      {isServerImage(picture, server?.address) && picture !== missingPicture && (
        <Picture
          address={picture}
          connectionId={connectionId}
          longest={32}
          onError={() => setMissingPicture(picture)}
        />
      )}
    </ToolbarIconButton>
  )
}
