import { captureChromiumLoopback } from './chromium-loopback.ts'

/** Chromium's own: a track that plays what is written into it. */
declare class MediaStreamTrackGenerator extends MediaStreamTrack {
  constructor(options: { kind: 'audio' })
  readonly writable: WritableStream<AudioData>
}

const OK = 200
/** The main process has no way to the sound of this system. */
const NOT_IMPLEMENTED = 501

/**
 * What this computer plays, without the voices of the channel. Undefined where there is no way to it. Samples and their
 * time come from the main process, by way of a worker: whatever the page has to do, no sound is late for it.
 */
export async function captureSystemLoopbackTrack(
  videoSourceId: string,
): Promise<MediaStreamTrack | undefined> {
  const track = new MediaStreamTrackGenerator({ kind: 'audio' })
  const worker = new Worker(new URL('./computer-sound-worker.ts', import.meta.url), { type: 'module' })
  const answer = Promise.withResolvers<number>()
  worker.onmessage = ({ data: status }: MessageEvent<number>) => answer.resolve(status)
  worker.onerror = ({ message }) => answer.reject(new Error(message))
  worker.postMessage(track.writable, [track.writable])
  try {
    const status = await answer.promise
    if (status === OK) return track
    if (status === NOT_IMPLEMENTED) return await captureChromiumLoopback(videoSourceId)
    console.warn('[screen-share] the computer gives no sound:', status)
  } catch (error) {
    console.warn('[screen-share] the computer gives no sound:', error)
  }
  return undefined
}
