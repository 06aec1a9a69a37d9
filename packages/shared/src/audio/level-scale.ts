const DEFAULT_THRESHOLD = 50

/** The root of the mean square of samples from -1 to 1. */
export function rms(samples: Readonly<Float32Array>): number {
  let sum = 0
  for (let at = 0; at < samples.length; at += 1) sum += samples[at]! * samples[at]!
  return Math.sqrt(sum / samples.length)
}

/**
 * How loud a sound is, from 0 to 100, by its `rms`. Meters, the gate and the threshold that people
 * choose share this scale: full volume is 100, and 0 is all below -52 dB.
 */
export function audioLevelPercent(rms: number): number {
  if (!(rms > 0)) return 0
  const decibels = 20 * Math.log10(rms)
  return Math.max(0, Math.min(100, 100 + 1.92 * decibels))
}

/**
 * From which level on voice activation sends, as it was stored or sent. Older settings hold a loudness between 0 and 1
 * instead.
 */
export function normalizeActivationThreshold(value: unknown, fallback = DEFAULT_THRESHOLD): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return fallback
  if (value > 0 && value < 1) return Math.round(audioLevelPercent(value))
  return Math.max(0, Math.min(100, value))
}
