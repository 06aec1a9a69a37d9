import { CHANNELS } from '../device.ts'

/** Half a percent: nobody notices that somebody speaks so much faster. */
const MAX_STRETCH = 5
/** A frame becomes a sample shorter for as many milliseconds that frames wait too long. */
const MS_PER_SAMPLE = 2
/** So much longer may frames wait as they are. */
const FINE_MS = 5

/** How long a frame becomes when frames have waited so much too long. */
export function stretchedLength(samples: number, excessMs: number): number {
  const tooMany = Math.round((excessMs > 0 ? Math.max(0, excessMs - FINE_MS) : excessMs) / MS_PER_SAMPLE)
  return samples - Math.max(-MAX_STRETCH, Math.min(MAX_STRETCH, tooMany))
}

/**
 * Copies samples into a little fewer or more. The ends stay what they are, so frames that were stretched differently
 * follow each other without a click.
 */
export function stretch(
  from: Float32Array,
  fromFrames: number,
  to: Float32Array,
  toFrames: number,
  channels = CHANNELS,
): void {
  if (fromFrames === toFrames) {
    to.set(from)
    return
  }
  const last = fromFrames - 1
  const step = last / (toFrames - 1)
  for (let at = 0; at < toFrames; at += 1) {
    const place = at * step
    const index = Math.min(Math.floor(place), last - 1)
    const before = Math.max(index - 1, 0) * channels
    const here = index * channels
    const after = Math.min(index + 2, last) * channels
    for (let side = 0; side < channels; side += 1) {
      to[at * channels + side] = curve(
        from[before + side]!,
        from[here + side]!,
        from[here + channels + side]!,
        from[after + side]!,
        place - index,
      )
    }
  }
}

/** Goes through `b` and `c` without a corner: straight lines would dull the high tones. */
function curve(a: number, b: number, c: number, d: number, part: number): number {
  const slope = (c - a) / 2
  const nextSlope = (d - b) / 2
  const rise = c - b
  return (
    b + part * (slope + part * (3 * rise - 2 * slope - nextSlope + part * (slope + nextSlope - 2 * rise)))
  )
}
