import { useEffect } from 'react'
import { loadedEarly } from '../keyboard/loaded-early.tsx'
import { FaultBoundary } from '../page/FaultBoundary.tsx'
import { useInfoVideoDock } from '../video/info-video-dock.ts'
import { useFilm } from './film.ts'
import { openWatchTogether } from './open-window.ts'

const WatchTogetherDialog = loadedEarly(
  async () => (await import('./WatchTogetherDialog.tsx')).WatchTogetherDialog,
)

/** The window in which people watch videos with others. It stays whatever the main window shows. */
export function WatchTogether() {
  const isOpen = useFilm((state) => state.isOpen)
  const isRequested = useInfoVideoDock((dock) => dock.watchTogetherOpenRequested)
  const consumeRequest = useInfoVideoDock((dock) => dock.consumeWatchTogetherOpenRequest)
  useEffect(() => {
    if (!isRequested) return
    openWatchTogether()
    consumeRequest()
  }, [isRequested, consumeRequest])
  return (
    isOpen && (
      <FaultBoundary>
        <WatchTogetherDialog />
      </FaultBoundary>
    )
  )
}
