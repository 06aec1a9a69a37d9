import { crc32, deflateSync, inflateSync } from 'node:zlib'

const SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])
const CHANNELS = 4
/** 8 bits a channel, colours with alpha, and neither another compression nor filters nor interlacing. */
const KIND = Buffer.from([8, 6, 0, 0, 0])

type Pixels = { width: number; height: number; rgba: Uint8Array }

/** The pixels come in rows from the top. */
export function rgbaToPng(width: number, height: number, rgba: Uint8Array): Buffer {
  const size = Buffer.alloc(8)
  size.writeUInt32BE(width)
  size.writeUInt32BE(height, 4)
  const rowLength = width * CHANNELS
  const rows = Buffer.alloc((rowLength + 1) * height)
  for (let row = 0; row < height; row++) {
    rows.set(rgba.subarray(row * rowLength, (row + 1) * rowLength), row * (rowLength + 1) + 1)
  }
  return Buffer.concat([
    SIGNATURE,
    pngChunk('IHDR', Buffer.concat([size, KIND])),
    pngChunk('IDAT', deflateSync(rows)),
    pngChunk('IEND', Buffer.alloc(0)),
  ])
}

function pngChunk(type: string, data: Buffer): Buffer {
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const content = Buffer.concat([Buffer.from(type, 'ascii'), data])
  const check = Buffer.alloc(4)
  check.writeUInt32BE(crc32(content))
  return Buffer.concat([length, content, check])
}

/** Reads the application's own pictures, which are all of the kind that is written here. */
export function pngToRgba(png: Buffer): Pixels {
  if (!png.subarray(0, 8).equals(SIGNATURE) || !png.subarray(24, 29).equals(KIND)) {
    throw new Error('Not a picture with 8 bits a channel, with alpha and without interlacing.')
  }
  const [width, height] = [png.readUInt32BE(16), png.readUInt32BE(20)]
  const parts: Buffer[] = []
  for (let at = 8; at < png.length; ) {
    const length = png.readUInt32BE(at)
    if (png.toString('ascii', at + 4, at + 8) === 'IDAT') parts.push(png.subarray(at + 8, at + 8 + length))
    at += length + 12
  }
  return { width, height, rgba: withoutFilters(inflateSync(Buffer.concat(parts)), width * CHANNELS, height) }
}

/** Each row says how it was foretold from the pixels to its left and above it. */
function withoutFilters(rows: Buffer, rowLength: number, height: number): Uint8Array {
  const rgba = new Uint8Array(rowLength * height)
  for (let row = 0; row < height; row++) {
    const filter = rows[row * (rowLength + 1)]!
    for (let at = 0; at < rowLength; at++) {
      const here = row * rowLength + at
      const left = at < CHANNELS ? 0 : rgba[here - CHANNELS]!
      const above = row === 0 ? 0 : rgba[here - rowLength]!
      const corner = at < CHANNELS || row === 0 ? 0 : rgba[here - rowLength - CHANNELS]!
      const foretold = [0, left, above, (left + above) >> 1, nearest(left, above, corner)][filter]!
      rgba[here] = rows[row * (rowLength + 1) + 1 + at]! + foretold
    }
  }
  return rgba
}

function nearest(left: number, above: number, corner: number): number {
  const [toLeft, toAbove] = [Math.abs(above - corner), Math.abs(left - corner)]
  const toCorner = Math.abs(left + above - 2 * corner)
  if (toLeft <= toAbove && toLeft <= toCorner) return left
  return toAbove <= toCorner ? above : corner
}
