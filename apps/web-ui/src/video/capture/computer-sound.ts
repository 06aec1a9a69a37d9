import { brondalInvoke } from '../../bridge/brondal.ts'
import { captureChromiumLoopback } from './chromium-loopback.ts'
import type { SoundRoad } from './computer-sound-worker.ts'

/** Chromium's own: a track that plays what is written into it. */
declare class MediaStreamTrackGenerator extends MediaStreamTrack {
  constructor(options: { kind: 'audio' })
  readonly writable: WritableStream<AudioData>
}

/** What this computer plays, without the voices of the channel. Undefined where there is no way to it. */
export async function captureSystemLoopbackTrack(
  videoSourceId: string,
): Promise<MediaStreamTrack | undefined> {
  try {
    const address = await brondalInvoke('media.recordComputerSound')
    return address ? playFrom(address) : await captureChromiumLoopback(videoSourceId)
  } catch (error) {
    console.warn('[screen-share] the computer gives no sound:', error)
    return undefined
  }
}

/** A worker reads it: whatever the page has to do, no sound is late for it. */
function playFrom(address: string): MediaStreamTrack {
  const track = new MediaStreamTrackGenerator({ kind: 'audio' })
  const worker = new Worker(new URL('./computer-sound-worker.ts', import.meta.url), { type: 'module' })
  const road: SoundRoad = { address, track: track.writable }
  worker.postMessage(road, [road.track])
  return track
}
