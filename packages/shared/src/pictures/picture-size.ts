export type PictureSize = {
  type: string
  width: number
  height: number
  /** It may have more than one frame. */
  mayMove?: boolean
}

/**
 * What kind of picture this is, whatever its name says, and how large it unpacks: a few bytes can stand for billions of
 * pixels. These read only where Chromium looks as well. Undefined for all that is none, or that is written in another way.
 */
export function pictureSize(picture: Uint8Array): PictureSize | undefined {
  const start = String.fromCharCode(...picture.subarray(0, 16))
  const format = FORMATS.find(({ begins }) => start.startsWith(begins))
  if (!format) return undefined
  const { buffer, byteOffset, byteLength } = picture
  try {
    return { type: format.type, ...format.read(new DataView(buffer, byteOffset, byteLength), start) }
  } catch {
    // It ends before it says so.
    return undefined
  }
}

/** AVIF is none of them: its true size stands in the film inside, and Chromium unpacks that whatever the file says. */
const FORMATS: {
  type: string
  begins: string
  read(data: DataView, start: string): Omit<PictureSize, 'type'>
}[] = [
  { type: 'image/png', begins: '\x89PNG', read: readPng },
  { type: 'image/jpeg', begins: '\xff\xd8\xff', read: readJpeg },
  { type: 'image/gif', begins: 'GIF8', read: readGif },
  { type: 'image/webp', begins: 'RIFF', read: readWebp },
  { type: 'image/bmp', begins: 'BM', read: readBmp },
  // None has longer sides.
  { type: 'image/x-icon', begins: '\0\0\x01\0', read: () => ({ width: 256, height: 256 }) },
]

function readPng(data: DataView) {
  let mayMove = false
  for (let at = 8; at + 8 <= data.byteLength; at += 12 + data.getUint32(at)) {
    const kind = data.getUint32(at + 4)
    if (kind === PIXELS_OF_PNG) break
    mayMove ||= kind === FRAMES_OF_PNG
  }
  return { width: data.getUint32(16), height: data.getUint32(20), mayMove }
}

/** "IDAT" and "acTL". */
const PIXELS_OF_PNG = 0x49444154
const FRAMES_OF_PNG = 0x6163544c

function readJpeg(data: DataView) {
  let at = 2
  let mark = data.getUint16(at)
  while (isBeforeFrame(mark)) {
    at += mark === FILLING ? 1 : 2 + data.getUint16(at + 2)
    mark = data.getUint16(at)
  }
  if (!isFrameOfJpeg(mark)) throw new Error('no picture')
  return { width: data.getUint16(at + 7), height: data.getUint16(at + 5) }
}

/** As much of it as anybody likes may stand before a mark. */
const FILLING = 0xffff
/** Tables, comments, and what programs write there. */
const isBeforeFrame = (mark: number) => mark >> 4 === 0xffe || BEFORE_FRAME.has(mark)
const BEFORE_FRAME = new Set([0xffc4, 0xffdb, 0xffdd, 0xfffe, FILLING])
const isFrameOfJpeg = (mark: number) => mark >= 0xffc0 && mark <= 0xffc2

/** A first frame that reaches beyond the picture makes it grow. */
function readGif(data: DataView) {
  const flags = data.getUint8(10)
  let at = 13 + (flags & 0x80 ? 6 << (flags & 7) : 0)
  while (data.getUint8(at) === 0x21) {
    at += 2
    while (data.getUint8(at)) at += 1 + data.getUint8(at)
    at++
  }
  const side = (from: number) => data.getUint16(from, true)
  const end = (from: number) => (data.getUint8(at) === 0x2c ? side(at + from) + side(at + from + 4) : 0)
  return { width: Math.max(side(6), end(1)), height: Math.max(side(8), end(3)), mayMove: true }
}

function readWebp(data: DataView, start: string) {
  const kind = start.slice(8)
  if (kind === 'WEBPVP8 ')
    return { width: data.getUint16(26, true) & 0x3fff, height: data.getUint16(28, true) & 0x3fff }
  if (kind === 'WEBPVP8L') {
    const sides = data.getUint32(21, true)
    return { width: (sides & 0x3fff) + 1, height: ((sides >>> 14) & 0x3fff) + 1 }
  }
  if (kind !== 'WEBPVP8X') throw new Error('no picture')
  const side = (from: number) => (data.getUint32(from, true) & 0xffffff) + 1
  return { width: side(24), height: side(27), mayMove: (data.getUint8(20) & 2) !== 0 }
}

/** Those of the oldest kind count with half as many bytes, and a negative height means that it begins at the top. */
function readBmp(data: DataView) {
  if (data.getUint32(14, true) === 12)
    return { width: data.getUint16(18, true), height: data.getUint16(20, true) }
  return { width: data.getInt32(18, true), height: Math.abs(data.getInt32(22, true)) }
}
