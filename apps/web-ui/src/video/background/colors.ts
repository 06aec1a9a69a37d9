import { newPicture, type Picture, type Plane, shrink } from './planes.ts'

/** Red, green, blue and opacity of each pixel, as canvases have them. */
export function pictureFromColors({ width, height, data }: ImageData): Picture {
  const picture = newPicture(width, height)
  const [brightness, blueness, redness] = picture.planes
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    const [red, green, blue] = [data[4 * pixel]!, data[4 * pixel + 1]!, data[4 * pixel + 2]!]
    brightness.bytes[pixel] = 16.5 + 0.257 * red + 0.504 * green + 0.098 * blue
  }
  for (let y = 0; y < blueness.height; y += 1)
    for (let x = 0; x < blueness.width; x += 1) {
      const pixel = 4 * (2 * y * width + 2 * x)
      const [red, green, blue] = [data[pixel]!, data[pixel + 1]!, data[pixel + 2]!]
      blueness.bytes[y * blueness.width + x] = 128.5 - 0.148 * red - 0.291 * green + 0.439 * blue
      redness.bytes[y * blueness.width + x] = 128.5 + 0.439 * red - 0.368 * green - 0.071 * blue
    }
  return picture
}

/** Red, green and blue of each pixel from 0 to 1, of a smaller copy. */
export function colorsOf({ planes }: Picture, width: number, height: number): Float32Array {
  const [brightness, blueness, redness] = planes.map((plane) => shrink(plane, width, height)) as [
    Plane,
    Plane,
    Plane,
  ]
  const colors = new Float32Array(3 * width * height)
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    const light = (brightness.bytes[pixel]! - 16) * 1.164
    const blue = blueness.bytes[pixel]! - 128
    const red = redness.bytes[pixel]! - 128
    colors[3 * pixel] = share(light + 1.596 * red)
    colors[3 * pixel + 1] = share(light - 0.392 * blue - 0.813 * red)
    colors[3 * pixel + 2] = share(light + 2.017 * blue)
  }
  return colors
}

const share = (value: number) => Math.min(1, Math.max(0, value / 255))
