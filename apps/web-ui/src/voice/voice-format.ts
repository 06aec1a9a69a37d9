/** Voice in the pages: one channel, in frames of 20 ms. */
export const SAMPLE_RATE = 48_000
export const FRAME_SAMPLES = 960
export const FRAME_DURATION_S = FRAME_SAMPLES / SAMPLE_RATE
