import { CHANNELS, SAMPLE_RATE } from '../device.ts'

const PIECE_FRAMES = SAMPLE_RATE

export type Samples = {
  sampleRate: number
  /** One or two. */
  channels: number
  frames: number
  /** The samples of all channels, frame by frame. */
  read(firstFrame: number, frames: number): Float32Array | Promise<Float32Array>
}

/** The same sound in the form that everything in the audio thread has. Each piece is a second long. */
export async function* inPieces({
  sampleRate,
  channels,
  frames,
  read,
}: Samples): AsyncGenerator<Float32Array, void> {
  const outFrames = frames && Math.max(1, Math.round((frames * SAMPLE_RATE) / sampleRate))
  const step = frames / outFrames
  for (let from = 0; from < outFrames; from += PIECE_FRAMES) {
    const count = Math.min(PIECE_FRAMES, outFrames - from)
    const first = Math.floor(from * step)
    // Each piece needs the first sample of the next one, too: between the two there would be a tick.
    const last = Math.min(frames - 1, Math.floor((from + count - 1) * step) + 1)
    yield resample(await read(first, last - first + 1), channels, from * step - first, step, count)
  }
}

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
