/*
 * Shows the permissions of one playlist in the same view that serves a bot.
 */
import { useState } from 'react'
import { useShownTab } from '../../store/client-store.ts'
import { PowersView } from './PowersView.tsx'
import { powersOfPlaylist } from './powers.ts'

export function PlaylistPermissionsTab({ playlistId }: { playlistId: number }) {
  const { ask } = useShownTab()
  // Made on mount and kept, so another playlist needs a new mount, which the caller's key brings
  // about.
  const [powers] = useState(() => powersOfPlaylist(ask, playlistId))
  return <PowersView powers={powers} />
}
