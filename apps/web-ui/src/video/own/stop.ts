import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { askTab, brondalInvoke, isServed } from '../../bridge/brondal.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { type Broadcast, findBroadcast, runningBroadcasts, useOwnBroadcasts } from './broadcasts.ts'
import { syncBitrates } from './server-rates.ts'

/** Nobody sees or hears it any more, from this moment on. The other one goes on. */
export function stopBroadcast(broadcast: Broadcast): void {
  if (broadcast.ending.signal.aborted) return
  const { mode, connectionId } = broadcast
  letGo(broadcast)
  askTab(connectionId)('media.stopBroadcast', { mode }).catch(() => {})
  if (runningBroadcasts().length === 0) rtcSession.releasePeerIfIdle()
  if (rtcSession.getPeer()) leaveConnection(broadcast).catch(() => {})
  if (mode === 'screen') recoverMicrophone()
}

export function stopMode(mode: VideoBroadcastMode): void {
  const broadcast = findBroadcast(mode)
  if (broadcast) stopBroadcast(broadcast)
}

export function stopAll(): void {
  for (const broadcast of runningBroadcasts()) stopBroadcast(broadcast)
}

/** The server was lost, and what it knew of them. The connection through it goes, too. */
export function dropAll(): void {
  const hadScreen = runningBroadcasts().some(({ mode }) => mode === 'screen')
  for (const broadcast of runningBroadcasts()) letGo(broadcast)
  rtcSession.forceReset()
  if (hadScreen) recoverMicrophone()
}

/** Camera and screen share can take the sound devices away from the voice. */
export function recoverMicrophone(): void {
  if (!isServed('voice.recoverCaptureAfterMedia')) return
  brondalInvoke('voice.recoverCaptureAfterMedia').catch((error) =>
    console.warn('[screen-share] recover mic failed', error),
  )
}

function letGo(broadcast: Broadcast): void {
  broadcast.ending.abort()
  broadcast.source?.end()
  broadcast.sound?.stop()
  useOwnBroadcasts.setState(({ running }) => {
    const others = running.filter((other) => other !== broadcast)
    return { running: others, ...(others.length === 0 && { viewers: [] }) }
  })
  rtcSession.localTrackCount = runningBroadcasts().length
}

async function leaveConnection({ mode, connectionId }: Broadcast): Promise<void> {
  // Both at once: what comes next into their place comes after them.
  await Promise.all([
    rtcSession.clearVideoTrack(mode),
    mode === 'screen' && rtcSession.clearScreenAudioTrack(),
  ])
  if (runningBroadcasts().length === 0) return
  await rtcSession.negotiate().catch(() => {})
  await syncBitrates(connectionId)
}
