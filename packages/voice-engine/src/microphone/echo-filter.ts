import { BLOCK_FRAMES, type Block, CHANNELS, SAMPLE_RATE } from '../device.ts'
import { openSpeexDsp } from './speexdsp/speexdsp.ts'

/** An echo that comes later is not recognised. */
const ECHO_SAMPLES = 0.15 * SAMPLE_RATE
const PCM_SCALE = 32_768
const BLOCK_BYTES = BLOCK_FRAMES * Int16Array.BYTES_PER_ELEMENT

// SpeexDSP's own numbers.
const ECHO_SET_SAMPLING_RATE = 24
const PREPROCESS_SET_NOISE_SUPPRESS = 18
const PREPROCESS_SET_ECHO_STATE = 24

/**
 * Learns how the speakers sound in a room, and takes that out of what the microphone hears there. `played` has one
 * channel. Each block is answered with the one before.
 */
export function createEchoFilter(): (block: Block, played: Readonly<Float32Array>) => void {
  const speex = openSpeexDsp()
  const echo = speex.speex_echo_state_init(BLOCK_FRAMES, ECHO_SAMPLES)
  // It makes quieter what is left of the echo then.
  const softener = speex.speex_preprocess_state_init(BLOCK_FRAMES, SAMPLE_RATE)
  const valueAt = speex.malloc(Int32Array.BYTES_PER_ELEMENT)
  const heardAt = speex.malloc(3 * BLOCK_BYTES)
  const playedAt = heardAt + BLOCK_BYTES
  const voiceAt = playedAt + BLOCK_BYTES

  // The memory no longer grows: it has all that is needed.
  const { buffer } = speex.memory
  const value = new Int32Array(buffer, valueAt, 1)
  const samples = new Int16Array(buffer, heardAt, BLOCK_FRAMES)
  const playedSamples = new Int16Array(buffer, playedAt, BLOCK_FRAMES)
  const voice = new Int16Array(buffer, voiceAt, BLOCK_FRAMES)

  value[0] = SAMPLE_RATE
  speex.speex_echo_ctl(echo, ECHO_SET_SAMPLING_RATE, valueAt)
  value[0] = 0
  speex.speex_preprocess_ctl(softener, PREPROCESS_SET_NOISE_SUPPRESS, valueAt)
  speex.speex_preprocess_ctl(softener, PREPROCESS_SET_ECHO_STATE, echo)

  return (block, played) => {
    for (let at = 0; at < BLOCK_FRAMES; at += 1) {
      samples[at] = toPcm((block[CHANNELS * at]! + block[CHANNELS * at + 1]!) / 2)
      playedSamples[at] = toPcm(played[at]!)
    }
    speex.speex_echo_cancellation(echo, heardAt, playedAt, voiceAt)
    speex.speex_preprocess_run(softener, voiceAt)
    for (let at = 0; at < BLOCK_FRAMES; at += 1) {
      block[CHANNELS * at] = block[CHANNELS * at + 1] = voice[at]! / PCM_SCALE
    }
  }
}

const toPcm = (sample: number) => Math.max(-PCM_SCALE, Math.min(PCM_SCALE - 1, sample * PCM_SCALE))
