// Puts other backgrounds behind people, frame by frame. It stays for as long as its page, and so does the model in it.
import { newComposer } from './compose.ts'
import { readFrame, writeFrame } from './frames.ts'
import { newPersonMask } from './person-mask.ts'
import type { Picture } from './planes.ts'
import { loadSegmenter, type Segmenter } from './segmenter.ts'

export type EffectRoad = {
  camera: ReadableStream<VideoFrame>
  track: WritableStream<VideoFrame>
  /** Without it, the room itself is blurred. */
  image?: ImageBitmap
}

/**
 * What the page hears: the name of the lock that this worker holds for life, that people are told from rooms now, and
 * that the computer is too busy for it at the moment.
 */
export type WorkerNews = { life: string } | { isReady: true } | { isTooSlow: true }
const tell = (news: WorkerNews) => self.postMessage(news)

let segmenter: Segmenter | undefined
// Without it, the page hears of the error, and begins anew.
loadSegmenter()
  .then((loaded) => {
    segmenter = loaded
    tell({ isReady: true })
  })
  .catch(reportError)

self.onmessage = ({ data }: MessageEvent<EffectRoad>) => {
  // The page hears of it, and begins anew.
  replaceBackground(data).catch(reportError)
}

// The page waits for this lock: it gets it when this worker has ended, for whatever reason.
const life = crypto.randomUUID()
void navigator.locks.request(life, () => {
  tell({ life })
  return new Promise(() => {})
})

async function replaceBackground({ camera, track, image }: EffectRoad): Promise<void> {
  const compose = newComposer(
    newPersonMask(
      () => segmenter,
      () => tell({ isTooSlow: true }),
    ),
    image,
  )
  const sent = track.getWriter()
  let picture: Picture | undefined
  for await (const frame of camera) {
    try {
      picture = await readFrame(frame, picture)
      await compose(picture, frame.timestamp / 1000)
      const changed = writeFrame(picture, frame)
      // It fails when nobody wants the track any more. The camera ends with it.
      await sent.write(changed).catch(() => changed.close())
    } finally {
      // The camera has only a few of them.
      frame.close()
    }
  }
  await sent.close().catch(() => {})
}
