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
let decodedChannels = 1

/**
 * Turns packets of one person into frames of samples, and guesses what got lost. Until something comes in stereo it has
 * one channel, which is much less work.
 */
export function createDecoder() {
  let channels = 1
  let decoder = open(channels)

  function change(toChannels: number): void {
    if (toChannels === channels) return
    const next = open(toChannels)
    opus.opus_decoder_destroy(decoder)
    decoder = next
    channels = toChannels
  }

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
    decodedChannels = channels
    return samples === FRAME_SAMPLES
  }

  return {
    /** The frame is in `decodedSamples` then. What cannot be read counts as lost. */
    decode(packet: Uint8Array): void {
      if (isStereo(packet)) change(CHANNELS)
      if (!run(packet, false)) run(null, false)
    },
    /** For a frame that got lost. The next one often tells a little about it. */
    conceal(next?: Uint8Array): void {
      if (!next || !run(next, true)) run(null, false)
    },
    /** People begin to speak with a new encoder. What they said before would disturb its first frames. */
    reset(): void {
      change(1)
      opus.opus_decoder_ctl(decoder, RESET_STATE, 0)
    },
    close: () => opus.opus_decoder_destroy(decoder),
  }
}

function open(channels: number): number {
  const decoder = opus.opus_decoder_create(SAMPLE_RATE, channels, errorAt)
  if (decoder === 0) throw new Error('There is no memory left to decode another voice.')
  return decoder
}

/** The first byte tells. */
const isStereo = (packet: Uint8Array) => (packet[0]! & 0b100) !== 0

let views: Float32Array[] = []
/** What was decoded last, by any decoder: `FRAME_SAMPLES` for each channel. */
export function decodedSamples(): Float32Array {
  // The memory may have grown since: its old views are empty then.
  if (!views[0]?.length) {
    views = [1, CHANNELS].map(
      (count) => new Float32Array(opus.memory.buffer, samplesAt, FRAME_SAMPLES * count),
    )
  }
  return views[decodedChannels - 1]!
}
