import { open } from 'node:fs/promises'
import { CHANNELS, SAMPLE_RATE } from '../device.ts'
import { unplayable } from './unplayable.ts'
import { readAt, readWavFormat, type WavFormat } from './wav-format.ts'

const PIECE_FRAMES = SAMPLE_RATE

/** What a WAV file sounds like, in the form that everything in the audio thread has. Each piece is a second long. */
export async function* decodeWavFile(path: string): AsyncGenerator<Float32Array, void> {
  await using file = await open(path).catch((error: NodeJS.ErrnoException) => {
    throw error.code === 'ENOENT'
      ? unplayable('sounds.fileMissing')
      : unplayable('sounds.fileUnreadable', { reason: error.message })
  })
  const format = await readWavFormat(file)
  const { sampleRate, channels, sampleBytes, startsAt, frames } = format
  const outFrames = frames && Math.max(1, Math.round((frames * SAMPLE_RATE) / sampleRate))
  const step = frames / outFrames

  for (let from = 0; from < outFrames; from += PIECE_FRAMES) {
    const count = Math.min(PIECE_FRAMES, outFrames - from)
    const first = Math.floor(from * step)
    // Each piece needs the first sample of the next one, too: between the two there would be a tick.
    const last = Math.min(frames - 1, Math.floor((from + count - 1) * step) + 1)
    const frameBytes = sampleBytes * channels
    const bytes = await readAt(file, startsAt + first * frameBytes, (last - first + 1) * frameBytes)
    yield resample(readSamples(bytes, format), channels, from * step - first, step, count)
  }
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

/** Goes through the samples in steps, and draws a line between each two. One channel is for both ears. */
function resample(
  samples: Float32Array,
  channels: number,
  start: number,
  step: number,
  count: number,
): Float32Array {
  const lastAt = samples.length - channels
  const right = channels - 1
  const resampled = new Float32Array(count * CHANNELS)
  for (let frame = 0; frame < count; frame += 1) {
    const position = start + frame * step
    const at = Math.min(lastAt, Math.floor(position) * channels)
    const next = Math.min(lastAt, at + channels)
    const between = position - Math.floor(position)
    resampled[frame * CHANNELS] = samples[at]! + (samples[next]! - samples[at]!) * between
    resampled[frame * CHANNELS + 1] =
      samples[at + right]! + (samples[next + right]! - samples[at + right]!) * between
  }
  return resampled
}
