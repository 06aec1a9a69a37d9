import { loadOpus } from '@brondal/opus/module.ts'
import { CHANNELS, SAMPLE_RATE } from '../device.ts'

/** Every frame of speech lasts 20 ms. */
export const FRAME_SAMPLES = SAMPLE_RATE / 50
export const MAX_PACKET_BYTES = 4000
const RESET_STATE = 4028

const opus = await loadOpus()
// A thread decodes one frame at a time, so all its decoders share these.
const errorAt = opus.malloc(4)
const packetAt = opus.malloc(MAX_PACKET_BYTES)
const samplesAt = opus.malloc(FRAME_SAMPLES * CHANNELS * Float32Array.BYTES_PER_ELEMENT)

/** Turns packets of one person into frames of samples, and guesses what got lost. */
export function createDecoder() {
  const decoder = opus.opus_decoder_create(SAMPLE_RATE, CHANNELS, errorAt)
  if (decoder === 0) throw new Error('There is no memory left to decode another voice.')

  function run(packet: Uint8Array | null, isAboutTheOneBefore: boolean): boolean {
    if (packet) new Uint8Array(opus.memory.buffer, packetAt, packet.length).set(packet)
    const samples = opus.opus_decode_float(
      decoder,
      packet ? packetAt : 0,
      packet?.length ?? 0,
      samplesAt,
      FRAME_SAMPLES,
      isAboutTheOneBefore ? 1 : 0,
    )
    return samples === FRAME_SAMPLES
  }

  return {
    /** The frame is in `decodedSamples` then. What cannot be read counts as lost. */
    decode(packet: Uint8Array): void {
      if (!run(packet, false)) run(null, false)
    },
    /** For a frame that got lost. The next one often tells a little about it. */
    conceal(next?: Uint8Array): void {
      if (!next || !run(next, true)) run(null, false)
    },
    /** People begin to speak with a new encoder. What they said before would disturb its first frames. */
    reset: () => opus.opus_decoder_ctl(decoder, RESET_STATE, 0),
    close: () => opus.opus_decoder_destroy(decoder),
  }
}

let view = new Float32Array()
/** What was decoded last, by any decoder. */
export function decodedSamples(): Float32Array {
  // The memory may have grown since: its old views are empty then.
  if (view.length === 0) view = new Float32Array(opus.memory.buffer, samplesAt, FRAME_SAMPLES * CHANNELS)
  return view
}
