import { writeColors } from './colors.ts'
import { buildKeepMask } from './keep-mask.ts'
import { blur, newPlane, type Picture, type Plane } from './planes.ts'
import type { Segmenter } from './segmenter.ts'

/** People are looked for so often. */
export const SEGMENT_INTERVAL_MS = 66
/** How much a new mask counts after the usual time: an edge that flickers is worse than one that comes a moment later. */
const MASK_EMA = 0.45
const MASK_EDGE_BLUR_PX = 2
const SLOW_SEGMENT_MS = 160
const SLOW_SEGMENT_STREAK = 5

/** Where the person of one camera is: 255 for all that is theirs, 0 for the room. */
export type PersonMask = {
  /** Looks for them in another picture. undefined as long as nobody can know: then all of it is the room. */
  find(picture: Picture, atMs: number): Promise<Plane | undefined>
}

/** Without a segmenter, or with one that is too slow here, they are taken to sit in the middle. */
export function newPersonMask(getSegmenter: () => Segmenter | 'none' | undefined): PersonMask {
  let colors = new Float32Array()
  let smooth = new Float32Array()
  let mask: Plane | undefined
  let slowPasses = 0
  let foundAtMs = Number.NEGATIVE_INFINITY

  async function look(segmenter: Segmenter, picture: Picture, atMs: number): Promise<void> {
    const { width, height } = segmenter
    if (smooth.length !== width * height) {
      colors = new Float32Array(3 * width * height)
      smooth = new Float32Array(width * height)
    }
    writeColors(picture, width, height, colors)
    const confidences = await segmenter.segment(colors)
    const kept = buildKeepMask(confidences, width, height)
    // Where pictures are rare, people have moved on since the last one, and the room would show behind them.
    const share = 1 - (1 - MASK_EMA) ** Math.max(1, (atMs - foundAtMs) / SEGMENT_INTERVAL_MS)
    foundAtMs = atMs
    const sharp = newPlane(width, height)
    for (let pixel = 0; pixel < kept.length; pixel += 1) {
      const target = kept[pixel] ? Math.min(1, confidences[pixel]!) : 0
      smooth[pixel] = smooth[pixel]! * (1 - share) + target * share
      sharp.bytes[pixel] = smooth[pixel]! * 255
    }
    mask = blur(sharp, MASK_EDGE_BLUR_PX)
    // The soft edge lies within the person: outside of it, it would show the room.
    for (const [pixel, value] of mask.bytes.entries()) mask.bytes[pixel] = Math.max(0, 2 * value - 255)
  }

  return {
    async find(picture, atMs) {
      const segmenter = getSegmenter()
      if (!segmenter || slowPasses >= SLOW_SEGMENT_STREAK) return mask
      if (segmenter === 'none') return useEllipse()
      const startedAt = performance.now()
      // An old mask would show the room where somebody has moved away, so one that fails counts like a slow one.
      const hasFailed = await look(segmenter, picture, atMs).then(
        () => false,
        () => true,
      )
      const isSlow = hasFailed || performance.now() - startedAt > SLOW_SEGMENT_MS
      slowPasses = Math.max(0, slowPasses + (isSlow ? 1 : -1))
      return slowPasses === SLOW_SEGMENT_STREAK ? useEllipse() : mask
    },
  }

  function useEllipse(): Plane {
    console.info(
      '[backgroundBlur] Using lightweight ellipse mask (ML slow/unavailable) — blur/image still applied',
    )
    slowPasses = Number.POSITIVE_INFINITY
    mask = paintEllipseMask()
    return mask
  }
}

function paintEllipseMask(): Plane {
  const ellipse = newPlane(160, 90)
  const { width, height, bytes } = ellipse
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      const fromMiddle = Math.hypot(((x + 0.5) / width - 0.5) / 0.34, ((y + 0.5) / height - 0.52) / 0.48)
      if (fromMiddle <= 1) bytes[y * width + x] = 255
    }
  return ellipse
}
