import type { FileHandle } from 'node:fs/promises'
import { unplayable } from './unplayable.ts'

export type WavFormat = {
  sampleRate: number
  channels: number
  sampleBytes: number
  isFloat: boolean
  /** Where the first sample is in the file. */
  startsAt: number
  frames: number
}

const PCM = 1
const FLOAT = 3
const EXTENSIBLE = 65_534
const SHORTEST_FILE = 44
/** Nobody has more to tell before the sound begins. */
const MAX_CHUNKS = 1000

export async function readWavFormat(file: FileHandle): Promise<WavFormat> {
  const { size } = await file.stat()
  const start = await readAt(file, 0, 12)
  if (size < SHORTEST_FILE || name(start, 0) !== 'RIFF' || name(start, 8) !== 'WAVE') {
    throw unplayable('sounds.notWav')
  }

  let format: Omit<WavFormat, 'startsAt' | 'frames'> | undefined
  let at = 12
  for (let chunks = 0; at + 8 <= size && chunks < MAX_CHUNKS; chunks += 1) {
    const chunk = await readAt(file, at, 8 + 40)
    const bytes = chunk.getUint32(4, true)
    at += 8
    if (name(chunk, 0) === 'fmt ') format = readFormat(chunk, bytes)
    if (name(chunk, 0) === 'data') {
      if (!format) break
      if (at + bytes > size) throw unplayable('sounds.incomplete')
      const frames = Math.floor(bytes / (format.sampleBytes * format.channels))
      return { ...format, startsAt: at, frames }
    }
    at += bytes + (bytes % 2)
  }
  throw unplayable('sounds.formatMissing')
}

function readFormat(chunk: DataView, bytes: number) {
  if (bytes < 16) throw unplayable('sounds.formatTooShort')
  const outerCode = chunk.getUint16(8, true)
  const code = outerCode === EXTENSIBLE && bytes >= 40 ? chunk.getUint16(8 + 24, true) : outerCode
  const channels = chunk.getUint16(8 + 2, true)
  const sampleRate = chunk.getUint32(8 + 4, true)
  const bits = chunk.getUint16(8 + 14, true)

  if (channels === 0 || sampleRate === 0 || bits === 0) throw unplayable('sounds.formatMissing')
  if (code !== PCM && code !== FLOAT) throw unplayable('sounds.codecUnsupported', { code })
  if (channels > 2) throw unplayable('sounds.channelsUnsupported', { channels })
  if (![8, 16, 24, 32].includes(bits)) throw unplayable('sounds.bitDepthUnsupported', { bits })
  // At 1 Hz, a small file would sound for hours.
  if (sampleRate < 8000 || sampleRate > 192_000) {
    throw unplayable('sounds.sampleRateUnsupported', { rate: sampleRate })
  }
  return { sampleRate, channels, sampleBytes: bits / 8, isFloat: code === FLOAT && bits === 32 }
}

/** What lies behind the end of the file reads as zeros. */
export async function readAt(file: FileHandle, position: number, bytes: number): Promise<DataView> {
  const buffer = new Uint8Array(bytes)
  await file.read({ buffer, position })
  return new DataView(buffer.buffer)
}

const name = (view: DataView, at: number) =>
  String.fromCharCode(...[0, 1, 2, 3].map((index) => view.getUint8(at + index)))
