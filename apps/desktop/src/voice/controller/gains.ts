const MOST_GAIN = 4

/** What decides how loud somebody is. */
export type Loudness = {
  /** Percent, and whether they are turned off: for this one person. */
  volume: number
  muted: boolean
  /** By where they stand, or by what a plugin wants. */
  spatialGain: number
  /** For everybody. */
  boost: number
}

export function computeEffectiveVoiceGain({ volume, muted, spatialGain, boost }: Loudness): number {
  return muted ? 0 : Math.min(MOST_GAIN, (volume / 100) * spatialGain * boost)
}
