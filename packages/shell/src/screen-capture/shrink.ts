/**
 * Scales a picture down by taking the mean of blocks of pixels, and turns BGRA into RGBA on the
 * way. One factor of at most 1 serves both sides, so proportions are kept and nothing is enlarged.
 */
type Size = { width: number; height: number }

/** The whole picture, small enough for that size. Each new pixel is the mean of those that it stands for. */
export function shrink({ width, height, bgra }: Size & { bgra: Uint8Array }, atMost: Size) {
  const scale = Math.min(1, atMost.width / width, atMost.height / height)
  // A very flat picture keeps at least one row: 1000 x 2 at a factor of 0.1 becomes 100 x 1, not
  // 100 x 0.
  const small = {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  }
  const rgba = new Uint8Array(small.width * small.height * 4)
  let to = 0
  for (let row = 0; row < small.height; row++) {
    const [top, bottom] = span(row, small.height, height)
    for (let column = 0; column < small.width; column++) {
      const [left, right] = span(column, small.width, width)
      let [red, green, blue] = [0, 0, 0]
      for (let y = top; y < bottom; y++) {
        for (let at = (y * width + left) * 4, end = (y * width + right) * 4; at < end; at += 4) {
          blue += bgra[at]!
          green += bgra[at + 1]!
          red += bgra[at + 2]!
        }
      }
      const count = (bottom - top) * (right - left)
      rgba[to++] = red / count
      rgba[to++] = green / count
      rgba[to++] = blue / count
      // The fourth byte of the source is not read, so the result is opaque.
      rgba[to++] = 255
    }
  }
  return { ...small, rgba }
}

function span(at: number, count: number, length: number): [from: number, to: number] {
  // Neighbouring ranges meet without a gap: 5 pixels for 2 give [0, 2] and [2, 5].
  const from = Math.floor((at * length) / count)
  return [from, Math.max(from + 1, Math.floor(((at + 1) * length) / count))]
}
