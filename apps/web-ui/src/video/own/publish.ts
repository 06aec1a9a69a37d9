import { askTab } from '../../bridge/brondal.ts'
import { t } from '../../i18n/language.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { type Broadcast, changeBroadcast, showError } from './broadcasts.ts'
import { limitFirst } from './encoder.ts'
import { fetchLimitKbps, rateToAsk, syncBitrates } from './server-rates.ts'

/**
 * Brings connection and server to what these broadcasts are now: after the first source, after each change of source or
 * sound, and after the connection was lost. A newer call takes the place of one that is still under way, which then ends
 * without a word. While the line is lost there is nobody to tell.
 */
export async function publish(broadcasts: readonly Broadcast[]): Promise<void> {
  if (broadcasts.some(({ isInterrupted }) => isInterrupted)) return
  const publishing = {}
  for (const broadcast of broadcasts) broadcast.publishing = publishing
  const isWanted = (broadcast: Broadcast) =>
    broadcast.publishing === publishing && !broadcast.ending.signal.aborted

  try {
    for (const broadcast of broadcasts) if (isWanted(broadcast)) await connect(broadcast)
    if (!broadcasts.some(isWanted)) return
    await rtcSession.negotiate().catch((error) => {
      // What people see already goes on.
      if (broadcasts.some(({ serverBps }) => serverBps === 0)) throw error
    })
    for (const broadcast of broadcasts) if (isWanted(broadcast)) await announce(broadcast, isWanted)
  } catch (error) {
    if (broadcasts.some(isWanted)) throw error
  }
}

/** Puts picture and sound on the connection. */
async function connect(broadcast: Broadcast): Promise<void> {
  const { mode, source, sound } = broadcast
  changeBroadcast(broadcast, { sender: await rtcSession.setVideoTrack(mode, source!.track) })
  if (mode === 'screen') await rtcSession.setScreenAudioTrack(sound)
  if (broadcast.serverBps === 0) await limitFirst(broadcast)
}

/** Tells the server of a broadcast, or of its other sound. */
async function announce(broadcast: Broadcast, isWanted: (broadcast: Broadcast) => boolean): Promise<void> {
  const { mode, connectionId, serverBps } = broadcast
  const ssrc = rtcSession.getLocalVideoSsrc(mode)
  if (!ssrc) throw new Error(t('screenShare.error.streamIdFailed'))
  const audioSsrc = soundSsrc(broadcast, ssrc)
  if (serverBps === 0 || audioSsrc !== broadcast.audioSsrc) {
    const maxBitrate = rateToAsk(broadcast, await fetchLimitKbps(connectionId))
    if (!isWanted(broadcast)) return
    try {
      const { bitrate } = await askTab(connectionId)(
        mode === 'screen' ? 'media.startScreenShare' : 'media.startCamera',
        { ssrc, audioSsrc, maxBitrate, keyframeInterval: 0 },
      )
      if (!isWanted(broadcast)) return
      const rates = { requestedBps: maxBitrate, serverBps: bitrate || maxBitrate }
      changeBroadcast(broadcast, { ...rates, audioSsrc, isLive: true })
    } catch (error) {
      if (serverBps === 0) throw error
      // People go on seeing the picture.
      console.warn('[screen-share] audio_ssrc update failed', error)
      loseSound(broadcast)
    }
  }
  await syncBitrates(connectionId)
}

function soundSsrc(broadcast: Broadcast, videoSsrc: number): number {
  if (!broadcast.sound) return 0
  const ssrc = rtcSession.getLocalScreenAudioSsrc()
  if (ssrc && ssrc !== videoSsrc) return ssrc
  loseSound(broadcast)
  return 0
}

function loseSound(broadcast: Broadcast): void {
  if (broadcast.sound) showError(t('screenShare.error.audioUnavailable'))
  broadcast.sound?.stop()
  changeBroadcast(broadcast, { sound: null, audioSsrc: 0 })
}
