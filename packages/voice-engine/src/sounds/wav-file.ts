import { open } from 'node:fs/promises'
import { inPieces } from './pieces.ts'
import { unplayable } from './unplayable.ts'
import { readAt, readWavFormat, type WavFormat } from './wav-format.ts'

/** What a WAV file sounds like. It is read as it plays, so it may last for hours. */
export async function* decodeWavFile(
  path: string,
  longestSeconds = Infinity,
): AsyncGenerator<Float32Array, void> {
  await using file = await open(path).catch((error: NodeJS.ErrnoException) => {
    throw error.code === 'ENOENT'
      ? unplayable('sounds.fileMissing')
      : unplayable('sounds.fileUnreadable', { reason: error.message })
  })
  const format = await readWavFormat(file)
  const frameBytes = format.sampleBytes * format.channels
  yield* inPieces({
    ...format,
    frames: Math.min(format.frames, longestSeconds * format.sampleRate),
    async read(first, count) {
      const bytes = await readAt(file, format.startsAt + first * frameBytes, count * frameBytes)
      return readSamples(bytes, format)
    },
  })
}

function readSamples(bytes: DataView, { sampleBytes, isFloat }: WavFormat): Float32Array {
  const read = isFloat ? READ_FLOAT : READ_PCM[sampleBytes]!
  const samples = new Float32Array(bytes.byteLength / sampleBytes)
  for (let index = 0; index < samples.length; index += 1) samples[index] = read(bytes, index * sampleBytes)
  return samples
}

const READ_PCM: Record<number, (bytes: DataView, at: number) => number> = {
  1: (bytes, at) => (bytes.getUint8(at) - 128) / 2 ** 7,
  2: (bytes, at) => bytes.getInt16(at, true) / 2 ** 15,
  3: (bytes, at) => (bytes.getUint16(at, true) + bytes.getInt8(at + 2) * 2 ** 16) / 2 ** 23,
  4: (bytes, at) => bytes.getInt32(at, true) / 2 ** 31,
}
/** A sample that is no number, or a giant one, would silence everybody for long. */
const READ_FLOAT = (bytes: DataView, at: number) => Math.max(-1, Math.min(1, bytes.getFloat32(at, true) || 0))
