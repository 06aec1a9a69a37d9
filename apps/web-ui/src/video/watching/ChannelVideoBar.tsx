import { useEffect } from 'react'
import { createPortal } from 'react-dom'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { VideoWindow } from '../popout/VideoWindow.tsx'
import { useVideoWindow } from '../popout/video-window.ts'
import { followShareSound } from '../tiles/share-sound.ts'
import { followBroadcasts } from './follow.ts'
import { useVideoSlots } from './slots.ts'
import { VideoDock } from './VideoDock.tsx'
import { VideoStage } from './VideoStage.tsx'
import './channel-video.css'

/**
 * What people in the own channel share: in the info panel, above the channel tree while that is hidden, or in a window of
 * its own.
 */
export function ChannelVideoBar() {
  const dock = useInfoVideoDock((state) => state.slot)
  const own = useInfoVideoDock((state) => state.own)
  const setVideoCount = useInfoVideoDock((state) => state.setVideoCount)
  const isPoppedOut = useVideoWindow((state) => state.isOpen)
  const slots = useVideoSlots()
  const isSharing = Boolean(own?.screenStream || own?.cameraStream)
  const videoCount = dock ? slots.length + Number(isSharing) : 0
  useEffect(followBroadcasts, [])
  useEffect(followShareSound, [])
  useEffect(() => setVideoCount(videoCount), [setVideoCount, videoCount])
  useEffect(() => () => setVideoCount(0), [setVideoCount])

  return (
    <>
      {dock
        ? createPortal(<VideoDock slots={slots} own={isSharing ? own : null} />, dock)
        : slots.length > 0 && <VideoStage slots={slots} />}
      {isPoppedOut && <VideoWindow slots={slots} isSharing={isSharing} />}
    </>
  )
}
