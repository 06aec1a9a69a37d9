/**
 * How many pixels a picture unpacks to, all of its frames together: a few bytes can stand for billions, which no page of
 * ours would survive. These read only where Chromium looks as well, and fail with all that is written in another way.
 */
export const pixelsOf = {
  png(picture: Buffer): number {
    let frames = 0
    for (let at = 8; at + 8 < picture.length; at += 12 + picture.readUInt32BE(at))
      if (picture.readUInt32BE(at + 4) === FRAME_OF_PNG) frames++
    return picture.readUInt32BE(16) * picture.readUInt32BE(20) * Math.max(1, frames)
  },

  /** One that comes in steps is gone through for each of them. */
  jpeg(picture: Buffer): number {
    let at = 2
    while (isBeforeFrame(picture.readUInt16BE(at))) at += 2 + picture.readUInt16BE(at + 2)
    if (!isFrameOfJpeg(picture.readUInt16BE(at))) throw new Error('no picture')
    let steps = 0
    for (let next = picture.indexOf(STEP_OF_JPEG, at); next >= 0; steps++)
      next = picture.indexOf(STEP_OF_JPEG, next + 2)
    return picture.readUInt16BE(at + 5) * picture.readUInt16BE(at + 7) * Math.ceil(steps / USUAL_STEPS)
  },

  /** A frame that reaches beyond the picture makes it grow. */
  gif(picture: Buffer): number {
    const coloursAt = (at: number) => (picture.readUInt8(at) & 0x80 ? 6 << (picture[at]! & 7) : 0)
    let width = picture.readUInt16LE(6)
    let height = picture.readUInt16LE(8)
    let frames = 0
    for (let at = 13 + coloursAt(10); picture[at] === 0x21 || picture[at] === 0x2c; at++) {
      if (picture[at] === 0x21) at += 2
      else {
        frames++
        width = Math.max(width, picture.readUInt16LE(at + 1) + picture.readUInt16LE(at + 5))
        height = Math.max(height, picture.readUInt16LE(at + 3) + picture.readUInt16LE(at + 7))
        at += 11 + coloursAt(at + 9)
      }
      while (picture[at]) at += 1 + picture[at]!
    }
    return width * height * Math.max(1, frames)
  },

  webp(picture: Buffer): number {
    const kind = picture.toString('latin1', 8, 16)
    if (kind === 'WEBPVP8 ') return (picture.readUInt16LE(26) & 0x3fff) * (picture.readUInt16LE(28) & 0x3fff)
    if (kind === 'WEBPVP8L') {
      const sides = picture.readUInt32LE(21)
      return ((sides & 0x3fff) + 1) * (((sides >>> 14) & 0x3fff) + 1)
    }
    if (kind !== 'WEBPVP8X') throw new Error('no picture')
    let frames = 0
    for (let at = 12; at + 8 < picture.length; ) {
      if (picture.readUInt32BE(at) === FRAME_OF_WEBP) frames++
      const bytes = picture.readUInt32LE(at + 4)
      at += 8 + bytes + (bytes % 2)
    }
    return (picture.readUIntLE(24, 3) + 1) * (picture.readUIntLE(27, 3) + 1) * Math.max(1, frames)
  },

  /** None has longer sides. */
  icon: () => 256 * 256,
}

const FRAME_OF_PNG = Buffer.from('fcTL').readUInt32BE()
const FRAME_OF_WEBP = Buffer.from('ANMF').readUInt32BE()
const STEP_OF_JPEG = Buffer.of(0xff, 0xda)
const USUAL_STEPS = 20
/** Tables, comments, and what programs write there. */
const isBeforeFrame = (mark: number) => [0xffc4, 0xffdb, 0xffdd, 0xfffe].includes(mark) || mark >> 4 === 0xffe
const isFrameOfJpeg = (mark: number) => mark >= 0xffc0 && mark <= 0xffc2
