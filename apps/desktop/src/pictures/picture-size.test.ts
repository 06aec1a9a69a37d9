import sharp, { type Sharp } from 'sharp'
import { expect, test } from 'vitest'
import { pixelsOf } from './picture-size.ts'

/** One above the other, each of 50 × 40 pixels. */
function draw(frames: number): Sharp {
  const colours = Buffer.from(
    Array.from({ length: 50 * 40 * 3 * frames }, (_, index) => (index * index) % 251),
  )
  return sharp(colours, { raw: { width: 50, height: 40 * frames, channels: 3, pageHeight: 40 } })
}

test.each<{ what: string; kind: keyof typeof pixelsOf; picture: Sharp; frames?: number }>([
  { what: 'a PNG', kind: 'png', picture: draw(1).png() },
  { what: 'a photo', kind: 'jpeg', picture: draw(1).withMetadata({ orientation: 6 }).jpeg() },
  { what: 'a photo that comes in steps', kind: 'jpeg', picture: draw(1).jpeg({ progressive: true }) },
  { what: 'a WebP', kind: 'webp', picture: draw(1).webp() },
  { what: 'an exact WebP', kind: 'webp', picture: draw(1).webp({ lossless: true }) },
  { what: 'a transparent WebP', kind: 'webp', picture: draw(1).ensureAlpha(0.5).webp() },
  { what: 'a WebP that moves', kind: 'webp', picture: draw(7).webp(), frames: 7 },
  { what: 'a GIF that moves', kind: 'gif', picture: draw(7).gif(), frames: 7 },
])('$what has as many pixels as all of its frames', async ({ kind, picture, frames = 1 }) => {
  expect(pixelsOf[kind](await picture.toBuffer())).toBe(50 * 40 * frames)
})

test('what moves counts with all frames, and a frame that is larger than its picture counts whole', async () => {
  const png = await draw(1).png().toBuffer()
  const frame = Buffer.from('\0\0\0\0fcTL\0\0\0\0', 'latin1')
  const moving = Buffer.concat([png.subarray(0, 33), frame, frame, frame, png.subarray(33)])
  expect(pixelsOf.png(moving)).toBe(50 * 40 * 3)

  const photo = await draw(1).jpeg({ progressive: true }).toBuffer()
  const step = photo.subarray(photo.lastIndexOf(Buffer.of(0xff, 0xda)), -2)
  expect(pixelsOf.jpeg(Buffer.concat([photo, ...Array(90).fill(step)]))).toBe(50 * 40 * 5)

  const gif = await draw(1).gif().toBuffer()
  gif.writeUInt32LE(0, 6)
  expect(pixelsOf.gif(gif)).toBe(50 * 40)
})
