// Puts other backgrounds behind people, frame by frame. It stays for as long as its page, and so does the model in it.
import { newComposer } from './compose.ts'
import { readFrame, writeFrame } from './frames.ts'
import { newPersonMask } from './person-mask.ts'
import { loadSegmenter, type Segmenter } from './segmenter.ts'

export type EffectRoad = {
  camera: ReadableStream<VideoFrame>
  track: WritableStream<VideoFrame>
  /** Without it, the room itself is blurred. */
  image?: ImageBitmap
}

let segmenter: Segmenter | 'none' | undefined
loadSegmenter()
  .catch((error): 'none' => {
    console.warn('[backgroundBlur] no model:', error)
    return 'none'
  })
  .then((loaded) => {
    segmenter = loaded
  })

self.onmessage = ({ data }: MessageEvent<EffectRoad>) => {
  // The page hears of it, and begins anew.
  replaceBackground(data).catch(reportError)
}

// The page waits for this lock: it gets it when this worker has ended, for whatever reason.
const life = crypto.randomUUID()
void navigator.locks.request(life, () => {
  self.postMessage(life)
  return new Promise(() => {})
})

async function replaceBackground({ camera, track, image }: EffectRoad): Promise<void> {
  const compose = newComposer(
    newPersonMask(() => segmenter),
    image,
  )
  const sent = track.getWriter()
  for await (const frame of camera) {
    try {
      const picture = await readFrame(frame)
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
