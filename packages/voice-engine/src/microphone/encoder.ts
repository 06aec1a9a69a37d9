import { Application, Signal } from '@brondal/opus/constants.ts'
import { WasmOpusEncoder } from '@brondal/opus/encoder.ts'
import { loadOpus } from '@brondal/opus/module.ts'
import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'

const SETTINGS = {
  /** Each packet also tells a little about the one before, in case that gets lost. */
  4: { application: Application.Voip, signal: Signal.Voice, channels: 1, fec: true },
  /** For music. */
  5: { application: Application.Audio, signal: Signal.Music, channels: 2, fec: false },
}
export type SpeechCodec = keyof typeof SETTINGS

const opus = await loadOpus()

/** Packs two blocks at a time, which are a frame of 20 ms. */
export function createSpeechEncoder(codec: SpeechCodec, bitrate: number) {
  const { channels, ...settings } = { ...SETTINGS[codec], bitrate }
  const encoder = new WasmOpusEncoder(opus, { ...settings, channels, complexity: 5, packetLossPercent: 5 })
  const samples = new Float32Array(2 * BLOCK_FRAMES * channels)
  let filled = 0

  return {
    /** Answers the packet that is complete with this block. */
    encode(block: Readonly<Block>): Uint8Array | null {
      if (channels === CHANNELS) samples.set(block, filled)
      else {
        for (let at = 0; at < BLOCK_FRAMES; at += 1) {
          samples[filled + at] = (block[CHANNELS * at]! + block[CHANNELS * at + 1]!) / 2
        }
      }
      filled = (filled + BLOCK_FRAMES * channels) % samples.length
      return filled === 0 ? encoder.encodeFloat(samples) : null
    },
    setSize: (share: number) => encoder.setBitrate(settings.bitrate * share),
    close: () => encoder.free(),
  }
}
