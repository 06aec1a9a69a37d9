import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { t } from '../../i18n/language.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import {
  type Broadcast,
  type CapturedSource,
  changeBroadcast,
  findBroadcast,
  runningBroadcasts,
  showError,
  useOwnBroadcasts,
} from './broadcasts.ts'
import { type Choice, captureSource } from './capture-source.ts'
import { change } from './change.ts'
import { followOutside } from './follow-outside.ts'
import { changeSound } from './screen-sound.ts'
import { stopBroadcast } from './stop.ts'

const BROKEN_AT_ONCE_MS = 5000

/**
 * Sends a camera or a screen to the server of this tab. Where one of the kind runs there already, the new source takes
 * its place, and viewers go on watching.
 */
export async function share(connectionId: string, choice: Choice): Promise<void> {
  if (rtcSession.remoteWatchCount > 0 && rtcSession.getMediaConnectionId() !== connectionId)
    return showError(t('screenShare.error.watchingElsewhere'))
  for (const broadcast of runningBroadcasts())
    if (broadcast.connectionId !== connectionId) stopBroadcast(broadcast)

  const broadcast = findBroadcast(choice.mode) ?? begin(choice.mode, connectionId)
  await change(broadcast, async (isWanted) => {
    const source = await captureSource(connectionId, choice, isWanted)
    if (!source) return
    if (!isWanted()) return source.end()
    show(broadcast, source)
    source.broken?.then(() => replaceBroken(broadcast, source, choice))
    source.busy?.then(() => broadcast.source === source && showError(t('video.backgroundBusy')))
    if (choice.mode === 'screen') await changeSound(broadcast, choice.withSound, isWanted)
  })
}

function begin(mode: VideoBroadcastMode, connectionId: string): Broadcast {
  const broadcast: Broadcast = {
    ...{ mode, connectionId, ending: new AbortController() },
    ...{ source: null, sound: null, change: null, publishing: null },
    ...{ isLive: false, isInterrupted: false, requestedBps: 0, serverBps: 0, audioSsrc: 0, sender: null },
  }
  useOwnBroadcasts.setState(({ running }) => ({ running: [...running, broadcast] }))
  // From now on nobody takes the connection to another server.
  rtcSession.localTrackCount = runningBroadcasts().length
  rtcSession.bindMediaConnection(connectionId)
  followOutside()
  return broadcast
}

/** Viewers see the last picture until there is another. */
async function replaceBroken(broadcast: Broadcast, source: CapturedSource, choice: Choice): Promise<void> {
  const isShown = () => broadcast.source === source && !broadcast.change && !broadcast.ending.signal.aborted
  if (!isShown()) return
  // What breaks at once would do so again and again.
  if (performance.now() - source.capturedAtMs > BROKEN_AT_ONCE_MS) await share(broadcast.connectionId, choice)
  if (!isShown()) return
  stopBroadcast(broadcast)
  showError(t('video.backgroundFailed'))
}

function show(broadcast: Broadcast, source: CapturedSource): void {
  broadcast.source?.end()
  changeBroadcast(broadcast, { source })
  // People close the window that they share, or pull the camera out.
  source.track.addEventListener('ended', () => {
    if (broadcast.source !== source) return
    stopBroadcast(broadcast)
    // People see a window go, but believe that they are still seen themselves.
    if (broadcast.mode === 'camera') showError(t('screenShare.error.cameraBusy'))
  })
}
