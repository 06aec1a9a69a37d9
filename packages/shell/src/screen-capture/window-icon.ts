/*
 * Reads the icons that a window offers, picks one by its width, and turns its pixels from ARGB
 * words into RGBA bytes.
 */
import type { XWindow } from '../system/x-server.ts'
import type { XDesktop } from './x-desktop.ts'

const WANTED_SIZE = 32
const MOST_WORDS = 512 * 1024

/** The icon of the program, of its sizes the smallest one that is sharp. */
export async function readIcon({ readNumbers }: XDesktop, window: XWindow) {
  const words = await readNumbers(window, '_NET_WM_ICON', MOST_WORDS)
  const icons: { width: number; height: number; pixels: number[] }[] = []
  // Each icon is its width, its height, then one word per pixel. One that is cut off ends the
  // reading, and those before it still count.
  for (let at = 0; at + 2 < words.length; ) {
    const [width, height] = [words[at]!, words[at + 1]!]
    const pixels = words.slice(at + 2, at + 2 + width * height)
    // Programs write what they like.
    if (pixels.length === 0 || pixels.length < width * height) break
    icons.push({ width, height, pixels })
    at += 2 + pixels.length
  }
  icons.sort((one, other) => one.width - other.width)
  // Of the widths 16, 48 and 64 it takes 48; of 16 and 24, the larger, 24.
  const icon = icons.find(({ width }) => width >= WANTED_SIZE) ?? icons.at(-1)
  return icon && { width: icon.width, height: icon.height, rgba: toRgba(icon.pixels) }
}

function toRgba(pixels: number[]): Uint8Array {
  const rgba = new Uint8Array(pixels.length * 4)
  pixels.forEach((argb, at) => {
    rgba.set([(argb >> 16) & 255, (argb >> 8) & 255, argb & 255, argb >>> 24], at * 4)
  })
  return rgba
}
