/*
 * Shrinks a square picture by averaging, for each new pixel, the old ones that it touches,
 * weighted by their opacity.
 */
import type { TrayImage } from '@brondal/shell/tray/contract.ts'

/** What is transparent lends no colour to its neighbours. */
export function shrink({ size: from, rgba }: TrayImage, size: number): TrayImage {
  const small = new Uint8Array(size * size * 4)
  // Spans are rounded outwards and may overlap. From 128 to 48, the first covers 0 to 3 and the
  // second 2 to 6.
  const spans = Array.from({ length: size }, (_, at) => [
    Math.floor((at * from) / size),
    Math.ceil(((at + 1) * from) / size),
  ])
  for (const [row, [top = 0, bottom = 0]] of spans.entries()) {
    for (const [column, [left = 0, right = 0]] of spans.entries()) {
      const sums = [0, 0, 0]
      let alpha = 0
      for (let y = top; y < bottom; y++) {
        for (let x = left; x < right; x++) {
          const at = (y * from + x) * 4
          const weight = rgba[at + 3]!
          alpha += weight
          for (const channel of [0, 1, 2]) sums[channel]! += rgba[at + channel]! * weight
        }
      }
      const covered = (bottom - top) * (right - left)
      // Where all is transparent, dividing by 1 avoids NaN.
      const pixel = [...sums.map((sum) => Math.round(sum / (alpha || 1))), Math.round(alpha / covered)]
      small.set(pixel, (row * size + column) * 4)
    }
  }
  return { size, rgba: small }
}
