import { t } from '../../i18n/language.ts'
import type { EffectRoad, WorkerNews } from './effect-worker.ts'

/** Chromium's own: the frames of a track, and a track of frames. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack })
  readonly readable: ReadableStream<VideoFrame>
}
declare class MediaStreamTrackGenerator extends MediaStreamTrack {
  constructor(options: { kind: 'video' })
  readonly writable: WritableStream<VideoFrame>
}

type EffectStream = {
  stream: MediaStream
  /** Until then people are part of the background. */
  ready: Promise<void>
  /** From then on the last picture stands still. Only another stream moves again. */
  broken: Promise<void>
  /** From then on all of it is background at times, as the computer is too busy to find people. */
  busy: Promise<void>
}

/** The same camera with an image behind people, or with their room blurred. It ends with the camera. */
export async function createBackgroundEffectStream(
  camera: MediaStreamTrack,
  image?: ImageBitmap,
): Promise<EffectStream> {
  running ??= startWorker()
  const { worker, begun, ready, broken } = running
  await begun
  const track = new MediaStreamTrackGenerator({ kind: 'video' })
  const { readable } = new MediaStreamTrackProcessor({ track: camera })
  const road: EffectRoad = { camera: readable, track: track.writable, ...(image && { image }) }
  worker.postMessage(road, [road.camera, road.track, ...(image ? [image] : [])])
  const busy = new Promise<void>((resolve) => {
    worker.addEventListener('message', ({ data: news }: MessageEvent<WorkerNews>) => {
      if ('isTooSlow' in news) resolve()
    })
  })
  return { stream: new MediaStream([track]), ready, broken, busy }
}

type RunningWorker = { worker: Worker; begun: Promise<void>; ready: Promise<void>; broken: Promise<void> }
/** One for all cameras: what people send begins at once after they have seen it in the preview. */
let running: RunningWorker | undefined

function startWorker(): RunningWorker {
  // Its library loads a script in a way that modules don't have.
  const worker = new Worker(new URL('./effect-worker.ts', import.meta.url))
  const begun = Promise.withResolvers<void>()
  const ready = Promise.withResolvers<void>()
  const broken = Promise.withResolvers<void>()
  worker.onerror = () => end()
  worker.onmessage = ({ data: news }: MessageEvent<WorkerNews>) => {
    if ('isReady' in news) return ready.resolve()
    if (!('life' in news)) return
    begun.resolve()
    // It is free when the worker has ended, for whatever reason.
    void navigator.locks.request(news.life, end)
  }
  return { worker, begun: begun.promise, ready: ready.promise, broken: broken.promise }

  function end() {
    worker.terminate()
    if (running?.worker === worker) running = undefined
    begun.reject(new Error(t('video.backgroundFailed')))
    broken.resolve()
  }
}
