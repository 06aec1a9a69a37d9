import { createReadStream } from 'node:fs'
import { OggVorbisDecoder } from '@wasm-audio-decoders/ogg-vorbis'
import { MPEGDecoder } from 'mpg123-decoder'
import { inPieces } from './pieces.ts'
import { unplayable } from './unplayable.ts'

/** What tells of something is short. Of a whole song, this much is heard. */
export const LONGEST_SECONDS = 60
/** Far more than that takes, with a picture of the singer. */
const MOST_BYTES = 16 * 1024 ** 2
const [LOWEST_RATE, HIGHEST_RATE] = [8_000, 192_000]

type Decoded = { channelData: Float32Array[]; samplesDecoded: number; sampleRate: number }
type Decoder = {
  ready: Promise<void>
  decode(bytes: Uint8Array): Decoded | Promise<Decoded>
  /** What only the end of the file completes. */
  flush?(): Promise<Decoded>
  free(): void
}

export const decodeMp3File = (path: string) => decodePackedFile(path, () => new MPEGDecoder())
export const decodeOggFile = (path: string) => decodePackedFile(path, () => new OggVorbisDecoder())

/** What a packed file sounds like. It is decoded as a whole, in a few milliseconds. */
async function* decodePackedFile(path: string, open: () => Decoder): AsyncGenerator<Float32Array, void> {
  const parts = await decode(path, open()).catch((error) => {
    console.warn('[native-voice] not decoded:', path, error)
    return []
  })
  const sampleRate = parts[0]?.sampleRate ?? 0
  if (sampleRate < LOWEST_RATE || sampleRate > HIGHEST_RATE) throw unplayable('sounds.unplayable')
  const samples = interleave(parts)
  yield* inPieces({
    sampleRate,
    channels: 2,
    frames: samples.length / 2,
    read: (first, frames) => samples.subarray(2 * first, 2 * (first + frames)),
  })
}

async function decode(path: string, decoder: Decoder): Promise<Decoded[]> {
  const parts: Decoded[] = []
  const take = (part: Decoded) => void (part.samplesDecoded > 0 && parts.push(part))
  let seconds = 0
  await decoder.ready
  try {
    for await (const bytes of createReadStream(path, { end: MOST_BYTES - 1 })) {
      const part = await decoder.decode(bytes)
      take(part)
      seconds += part.samplesDecoded / Math.max(part.sampleRate, LOWEST_RATE)
      if (seconds > LONGEST_SECONDS) return parts
    }
    if (decoder.flush) take(await decoder.flush())
    return parts
  } finally {
    decoder.free()
  }
}

function interleave(parts: Decoded[]): Float32Array {
  const frames = parts.reduce((sum, { samplesDecoded }) => sum + samplesDecoded, 0)
  const samples = new Float32Array(2 * frames)
  let at = 0
  for (const { channelData, samplesDecoded } of parts) {
    const [left = new Float32Array(samplesDecoded), right = left] = channelData
    for (let frame = 0; frame < samplesDecoded; frame += 1) {
      samples[at++] = left[frame]!
      samples[at++] = right[frame]!
    }
  }
  return samples
}
