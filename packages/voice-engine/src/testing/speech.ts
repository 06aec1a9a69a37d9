import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'
import type { HeardFrame } from '../messages.ts'
import { createSpeechEncoder, type SpeechCodec } from '../microphone/encoder.ts'

/** Somebody far away: what comes of them, without microphone and network. */
export function createFarSpeaker(clientId: number, sound: (block: Block) => void, codec: SpeechCodec = 5) {
  const encoder = createSpeechEncoder(codec, 64_000)
  const block: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  const frameOf = (count: number, data: Uint8Array): HeardFrame => ({
    clientId,
    isWhisper: false,
    codec,
    count: count & 0xffff,
    data,
    road: 'datagram',
  })

  return {
    /** The next 20 ms. */
    say(count: number): HeardFrame {
      for (;;) {
        sound(block)
        const packet = encoder.encode(block)
        if (packet) return frameOf(count, packet)
      }
    },
    end: (count: number) => frameOf(count, new Uint8Array()),
  }
}
