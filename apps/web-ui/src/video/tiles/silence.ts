import { useEffect, useState } from 'react'
import { rtcSession } from '../rtc/rtc-session.ts'

const LOOK_EVERY_MS = 1000
const SILENT_AFTER_MS = 2500

/** For views: whether nothing comes any more of what somebody shares, so that its last picture stays. */
export function useSilence(stream: MediaStream | null | undefined): boolean {
  const [isSilent, setSilent] = useState(false)
  useEffect(() => {
    const track = stream?.getVideoTracks()[0]
    if (!track) return
    let before = 0
    let heardAt = performance.now()
    const timer = setInterval(async () => {
      const heard = await countHeard(track)
      if (heard !== before) heardAt = performance.now()
      before = heard
      setSilent(performance.now() - heardAt > SILENT_AFTER_MS)
    }, LOOK_EVERY_MS)
    return () => clearInterval(timer)
  }, [stream])
  return isSilent
}

/** While a shared window is minimised, no pictures come, but reports of the sender do. */
async function countHeard(track: MediaStreamTrack): Promise<number> {
  const receivers = rtcSession.getPeer()?.getReceivers()
  const stats = await receivers?.find((receiver) => receiver.track === track)?.getStats()
  let heard = 0
  stats?.forEach(({ type, packetsReceived, reportsSent }) => {
    if (type === 'inbound-rtp') heard += packetsReceived
    if (type === 'remote-outbound-rtp') heard += reportsSent
  })
  return heard
}
