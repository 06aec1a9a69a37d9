import { lazy, Suspense, useState } from 'react'
import { useClientStore } from '../../store/client-store.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'

const ChannelVideoBar = lazy(async () => ({
  default: (await import('./ChannelVideoBar.tsx')).ChannelVideoBar,
}))

/** It is loaded when somebody first shares something, and stays from then on. */
export function ChannelVideo() {
  const isShared = useClientStore((state) => state.videoBroadcasts.length > 0)
  const isSharing = useInfoVideoDock((dock) => dock.own !== null)
  const [isThere, setThere] = useState(false)
  if (!isThere && (isShared || isSharing)) setThere(true)
  return (
    isThere && (
      <Suspense>
        <ChannelVideoBar />
      </Suspense>
    )
  )
}
