import { type Broadcast, findBroadcast } from './broadcasts.ts'
import { CAMERA_WITH_SCREEN_BPS } from './budget.ts'

/** Until the server has accepted a rate, a camera leaves room for a screen that runs already. */
export const limitFirst = (broadcast: Broadcast) =>
  limitEncoder(
    broadcast,
    broadcast.mode === 'camera' && findBroadcast('screen')
      ? CAMERA_WITH_SCREEN_BPS
      : (broadcast.source?.targetBps ?? 0),
  )

/** A sender that refuses goes on as it was: the picture matters more. */
export async function limitEncoder({ mode, sender, source }: Broadcast, maxBitrate: number): Promise<void> {
  if (!sender || !source || maxBitrate <= 0) return
  const priority = mode === 'screen' ? 'high' : 'low'
  const limits: RTCRtpEncodingParameters & { scalabilityMode: string } = {
    maxBitrate,
    maxFramerate: source.fps,
    priority,
    networkPriority: priority,
    // The server leaves frames out for whoever has a weak line.
    scalabilityMode: 'L1T3',
  }
  try {
    const parameters = sender.getParameters()
    parameters.encodings = [{ ...parameters.encodings[0], ...limits }]
    if (mode === 'screen') parameters.degradationPreference = degradationPreferenceOf(source.track)
    await sender.setParameters(parameters)
  } catch (error) {
    console.warn('[screen-share] setParameters failed', error)
  }
}

/** On a weak line, games stay smooth and texts sharp. */
const degradationPreferenceOf = (track: MediaStreamTrack): RTCDegradationPreference =>
  track.contentHint === 'motion' ? 'maintain-framerate' : 'maintain-resolution'
