import { useEffect } from 'react'
import { createPortal } from 'react-dom'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { followBroadcasts } from './follow.ts'
import { useVideoSlots } from './slots.ts'
import { VideoDock } from './VideoDock.tsx'
import { VideoStage } from './VideoStage.tsx'
import './channel-video.css'

/** What people in the own channel share: in the info panel, or above the channel tree while that is hidden. */
export function ChannelVideoBar() {
  const { slot: dock, own, setVideoCount } = useInfoVideoDock()
  const slots = useVideoSlots()
  const isSharing = Boolean(own?.screenStream || own?.cameraStream)
  const videoCount = dock ? slots.length + Number(isSharing) : 0
  useEffect(followBroadcasts, [])
  useEffect(() => setVideoCount(videoCount), [setVideoCount, videoCount])
  useEffect(() => () => setVideoCount(0), [setVideoCount])

  if (dock) return createPortal(<VideoDock slots={slots} own={isSharing ? own : null} />, dock)
  return slots.length > 0 && <VideoStage slots={slots} />
}
