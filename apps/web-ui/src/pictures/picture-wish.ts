import type { PictureSize } from '@brondal/shared/pictures/picture-size.ts'

/** What a page would like to draw. */
export type PictureWish = {
  address: string
  /** Its longer side as people see it, in pixels of their screen. */
  longest: number
  /** What people have opened or clicked comes before all that appears by itself. */
  isAsked: boolean
  /** Only its first frame is wanted. */
  isStill: boolean
  /** People see it already, in another size. */
  isHere: boolean
}

/** Takes a page no longer than the icons of our own. */
const SMALL_SIDE = 256
/** What moves is unpacked again and again. */
const MOST_MOVING_PIXELS = 1_000_000

/** Whether a page may draw it as it is. */
export function isSmall({ width, height, mayMove }: PictureSize, { longest, isStill }: PictureWish): boolean {
  const side = Math.max(width, height)
  if (!mayMove) return side <= Math.max(longest, SMALL_SIDE)
  return !isStill && width * height <= MOST_MOVING_PIXELS && side <= Math.max(longest * 4, SMALL_SIDE)
}
