/** What bots play: one channel of 48,000 samples a second, in frames of 20 ms. */
export const SAMPLE_RATE = 48_000
export const FRAME_MS = 20
export const FRAME_SAMPLES = (SAMPLE_RATE * FRAME_MS) / 1000

export type Sound = {
  /** Fills the frame. It waits where the next part has not come yet. */
  read(frame: Float32Array): 'sounds' | 'waits' | 'has ended'
  close(): void
}
