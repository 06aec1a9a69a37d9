export const DEFAULT_SAMPLE_RATE = 48_000
export const VALID_SAMPLE_RATES: readonly number[] = [8000, 12_000, 16_000, 24_000, 48_000]
export const DEFAULT_FRAME_DURATION_MS = 20
export const MAX_PACKET_DURATION_MS = 120
export const ENCODE_FRAME_DURATIONS_MS = [2.5, 5, 10, 20, 40, 60]

/** Frame sizes count the samples of one channel. */
export const samplesForDuration = (sampleRate: number, ms: number) => (sampleRate / 1000) * ms
