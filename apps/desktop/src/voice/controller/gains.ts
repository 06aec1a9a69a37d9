const MOST_GAIN = 4

/** Where somebody is heard: how much reaches us from there, and from which side, from -1, which is left, to 1. */
export type Place = { gain: number; pan: number }
export const RIGHT_HERE: Place = { gain: 1, pan: 0 }

/** What decides how loud somebody is. */
export type Loudness = {
  /** Percent, and whether they are turned off: for this one person. */
  volume: number
  muted: boolean
  /** What a plugin wants. */
  pluginGain: number
  place: Place
  /** For everybody. */
  boost: number
}

export function computeEffectiveVoiceGain({ volume, muted, pluginGain, place, boost }: Loudness): number {
  return muted ? 0 : Math.min(MOST_GAIN, (volume / 100) * pluginGain * place.gain * boost)
}
