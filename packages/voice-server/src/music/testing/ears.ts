import { createDecoder } from '@brondal/opus/decoder.ts'
import type { TestClient } from '../../testing/test-client.ts'

const SAMPLE_RATE = 48_000
/** The last 100 ms. */
const FRAMES_HEARD = 5

/** What somebody hears right now. */
export async function openEars({ connection }: TestClient) {
  const decoder = await createDecoder({ channels: 1 })
  let frames: Float32Array[] = []
  let codec = 0
  connection.callback_voice_data = (packet, _clientId, usedCodec) => {
    codec = usedCodec
    // Without data it ends what was heard.
    frames = packet.length > 0 ? [...frames, decoder.decodeFloat(packet)].slice(-FRAMES_HEARD) : []
  }
  const samples = () => Float32Array.from(frames.flatMap((frame) => [...frame]))
  return {
    codec: () => codec,
    loudness: () => Math.max(0, ...samples()),
    /** Rounded to hundreds, 0 in silence. */
    hertz(): number {
      const heard = samples()
      const waves = heard.filter((sample, at) => sample >= 0 && heard[at - 1]! < 0).length
      return frames.length < FRAMES_HEARD ? 0 : 100 * Math.round((waves * SAMPLE_RATE) / heard.length / 100)
    },
  }
}
