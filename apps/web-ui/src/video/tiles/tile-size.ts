type Size = { width: number; height: number }

export const TILE_GAP = 8
const PICTURE_RATIO = 16 / 9
/** Of the height, for all the others while one picture is the large one. */
const BESIDE_SPOTLIGHT = 0.2

/** How wide so many pictures can be to fill a place together, as large as they fit. */
export function tileWidth(count: number, { width, height }: Size): number {
  const widths = Array.from({ length: count }, (_, more) => {
    const columns = more + 1
    const rows = Math.ceil(count / columns)
    const byWidth = (width - more * TILE_GAP) / columns
    const byHeight = ((height - (rows - 1) * TILE_GAP) / rows) * PICTURE_RATIO
    return Math.min(byWidth, byHeight)
  })
  return Math.max(0, Math.floor(Math.max(0, ...widths)))
}

/** The same for those below the large one. */
export const tileWidthBesideSpotlight = (count: number, { width, height }: Size): number =>
  tileWidth(count - 1, { width, height: height * BESIDE_SPOTLIGHT })
