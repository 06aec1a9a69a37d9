import sharp, { type Sharp } from 'sharp'
import { expect, test } from 'vitest'
import { pictureSize } from './picture-size.ts'

/** One above the other, each of 50 × 40 pixels. */
function draw(frames: number): Sharp {
  const colours = Buffer.from(
    Array.from({ length: 50 * 40 * 3 * frames }, (_, index) => (index * index) % 251),
  )
  return sharp(colours, { raw: { width: 50, height: 40 * frames, channels: 3, pageHeight: 40 } })
}

const photo = await draw(1).jpeg().toBuffer()
const bmp = (header: number[]) => Buffer.concat([Buffer.from('BM............'), Buffer.from(header)])

test.each<{ what: string; picture: Sharp | Buffer; mayMove?: boolean }>([
  { what: 'a PNG', picture: draw(1).png(), mayMove: false },
  { what: 'a photo', picture: draw(1).withMetadata({ orientation: 6 }).jpeg() },
  {
    what: 'a photo with filling between its marks',
    picture: Buffer.concat([photo.subarray(0, 2), Buffer.alloc(3, 0xff), photo.subarray(2)]),
  },
  { what: 'a photo that comes in steps', picture: draw(1).jpeg({ progressive: true }) },
  { what: 'a WebP', picture: draw(1).webp() },
  { what: 'an exact WebP', picture: draw(1).webp({ lossless: true }) },
  { what: 'a transparent WebP', picture: draw(1).ensureAlpha(0.5).webp(), mayMove: false },
  { what: 'a WebP that moves', picture: draw(7).webp(), mayMove: true },
  { what: 'a GIF that moves', picture: draw(7).gif(), mayMove: true },
  { what: 'a BMP', picture: bmp([40, 0, 0, 0, 50, 0, 0, 0, 216, 255, 255, 255]) },
  { what: 'an old BMP', picture: bmp([12, 0, 0, 0, 50, 0, 40, 0]) },
])('the size of $what', async ({ picture, mayMove }) => {
  const bytes = Buffer.isBuffer(picture) ? picture : await picture.toBuffer()
  expect(pictureSize(bytes)).toEqual({ type: expect.any(String), width: 50, height: 40, mayMove })
  expect(pictureSize(bytes.subarray(0, 17))).toBeUndefined()
})

test('a PNG that moves says so first, and a GIF is as large as its first frame', async () => {
  const png = await draw(1).png().toBuffer()
  const frames = Buffer.from('\0\0\0\0acTL\0\0\0\0', 'latin1')
  expect(pictureSize(Buffer.concat([png.subarray(0, 33), frames, png.subarray(33)]))?.mayMove).toBe(true)

  const gif = await draw(2).gif().toBuffer()
  gif.writeUInt32LE(0, 6)
  expect(pictureSize(gif)).toMatchObject({ width: 50, height: 40 })
})
