/*
 * Translates between the red, green and blue of canvases and pictures made of one plane of
 * brightness and two smaller ones of colour. One direction takes in images and camera frames of
 * other formats, the other fills the numbers that the segmenter looks at.
 */
import { newPicture, type Picture, shrink } from './planes.ts'

/** Red, green, blue and opacity of each pixel, as canvases have them. */
export function pictureFromColors({ width, height, data }: ImageData): Picture {
  const picture = newPicture(width, height)
  const [brightness, blueness, redness] = picture.planes
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    const [red, green, blue] = [data[4 * pixel]!, data[4 * pixel + 1]!, data[4 * pixel + 2]!]
    // Black gives 16 and white 235, not 0 and 255. The array cuts off fractions, so the half in
    // 16.5 rounds: 235.545 becomes 235.
    brightness.bytes[pixel] = 16.5 + 0.257 * red + 0.504 * green + 0.098 * blue
  }
  for (let y = 0; y < blueness.height; y += 1)
    for (let x = 0; x < blueness.width; x += 1) {
      // The upper left pixel speaks for its block of two by two. At width 4, x = 1 and y = 1 read
      // pixel 10, at byte 40.
      const pixel = 4 * (2 * y * width + 2 * x)
      const [red, green, blue] = [data[pixel]!, data[pixel + 1]!, data[pixel + 2]!]
      blueness.bytes[y * blueness.width + x] = 128.5 - 0.148 * red - 0.291 * green + 0.439 * blue
      redness.bytes[y * blueness.width + x] = 128.5 + 0.439 * red - 0.368 * green - 0.071 * blue
    }
  return picture
}

/** Writes red, green and blue of each pixel of a smaller copy, from 0 to 1. */
export function writeColors({ planes }: Picture, width: number, height: number, colors: Float32Array): void {
  // Shrinking brings all three planes to one size, so that one index fits them all.
  const [brightness, blueness, redness] = planes.map((plane) => shrink(plane, width, height).bytes) as [
    Uint8Array,
    Uint8Array,
    Uint8Array,
  ]
  for (let pixel = 0; pixel < brightness.length; pixel += 1) {
    const light = (brightness[pixel]! - 16) * 1.164
    const blue = blueness[pixel]! - 128
    const red = redness[pixel]! - 128
    colors[3 * pixel] = share(light + 1.596 * red)
    colors[3 * pixel + 1] = share(light - 0.392 * blue - 0.813 * red)
    colors[3 * pixel + 2] = share(light + 2.017 * blue)
  }
}

const share = (value: number) => (value <= 0 ? 0 : value >= 255 ? 1 : value / 255)
