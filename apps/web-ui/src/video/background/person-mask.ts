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
/** A busy computer is left in peace for so long before the next try. */
const REST_MS = 2000

/** Where the person of one camera is: 255 for all that is theirs, 0 for the room. */
export type PersonMask = {
  /** Looks for them in another picture. As long as nobody can know, all of it is the room. */
  find(picture: Picture, atMs: number): Promise<Plane>
}

/** `onTooSlow` is told each time that people are given up for a while. */
export function newPersonMask(
  getSegmenter: () => Segmenter | undefined,
  onTooSlow: () => void = () => {},
): PersonMask {
  let colors = new Float32Array()
  let smooth = new Float32Array()
  let mask = nobody()
  let slowPasses = 0
  let foundAtMs = Number.NEGATIVE_INFINITY
  let restsUntilMs = Number.NEGATIVE_INFINITY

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
      if (!segmenter || atMs < restsUntilMs) return mask
      const startedAt = performance.now()
      // An old mask would show the room where somebody has moved away, so one that fails counts like a slow one.
      const hasFailed = await look(segmenter, picture, atMs).then(
        () => false,
        () => true,
      )
      const isSlow = hasFailed || performance.now() - startedAt > SLOW_SEGMENT_MS
      slowPasses = Math.max(0, slowPasses + (isSlow ? 1 : -1))
      if (slowPasses < SLOW_SEGMENT_STREAK) return mask
      // One good pass is then enough to show them again.
      slowPasses = SLOW_SEGMENT_STREAK - 1
      restsUntilMs = atMs + REST_MS
      mask = nobody()
      onTooSlow()
      return mask
    },
  }
}

const nobody = () => newPlane(1, 1)
