import { isRecord, type Stored } from '../settings/kinds.ts'

/** How one remote client sounds on this machine only. */
export type ClientAudioSettings = {
  muted: boolean
  /** Percent. */
  volume: number
  /** The depth of the playback buffer. Below 80 ms it runs dry, and the voice fades out. */
  latencyMs: number
}

const CLIENT_VOLUME_MIN_PERCENT = 0
const CLIENT_VOLUME_MAX_PERCENT = 400
const CLIENT_LATENCY_MIN_MS = 80
const CLIENT_LATENCY_MAX_MS = 400

export const DEFAULT_CLIENT_AUDIO: ClientAudioSettings = { muted: false, volume: 100, latencyMs: 100 }

export function isDefault({ muted, volume, latencyMs }: ClientAudioSettings): boolean {
  return (
    muted === DEFAULT_CLIENT_AUDIO.muted &&
    volume === DEFAULT_CLIENT_AUDIO.volume &&
    latencyMs === DEFAULT_CLIENT_AUDIO.latencyMs
  )
}

/** What was stored for the people of a server, by their unique ids. */
export function readClientAudio(stored: Stored): Record<string, ClientAudioSettings> {
  const entries = Object.entries(stored).map(([uniqueId, entry]) => [
    uniqueId,
    isRecord(entry) && readSettings(entry),
  ])
  return Object.fromEntries(entries.filter(([uniqueId, settings]) => uniqueId && settings))
}

function readSettings({ muted, volume, latencyMs }: Stored): ClientAudioSettings {
  return {
    muted: Boolean(muted),
    volume: clampVolumePercent(Number(volume) || DEFAULT_CLIENT_AUDIO.volume),
    latencyMs: clampLatencyMs(Number(latencyMs) || DEFAULT_CLIENT_AUDIO.latencyMs),
  }
}

export function clampVolumePercent(percent: unknown): number {
  if (typeof percent !== 'number' || !Number.isFinite(percent)) return DEFAULT_CLIENT_AUDIO.volume
  return clamp(Math.round(percent), CLIENT_VOLUME_MIN_PERCENT, CLIENT_VOLUME_MAX_PERCENT)
}

export function clampLatencyMs(latencyMs: number): number {
  return clamp(latencyMs, CLIENT_LATENCY_MIN_MS, CLIENT_LATENCY_MAX_MS)
}

// Ten slider steps up or down count as the same number of decibels. The ear hears louder steps sooner, so the upper
// half reaches +20 and the lower half -30.
const DECIBELS_ABOVE = 20
const DECIBELS_BELOW = 30

/** The slider runs from 0 to 200, with the unchanged volume in the middle. */
export function sliderPercentToGain(slider: number): number {
  const fromMiddle = (clamp(slider, 0, 200) - 100) / 100
  return 2 ** ((fromMiddle * (fromMiddle > 0 ? DECIBELS_ABOVE : DECIBELS_BELOW)) / 10)
}

export function gainToSliderPercent(gain: number): number {
  if (!isAudible(gain)) return 0
  const decibels = decibelsOf(gain)
  return 100 + (100 * decibels) / (decibels > 0 ? DECIBELS_ABOVE : DECIBELS_BELOW)
}

export function volumePercentToGain(percent: number): number {
  return Math.max(0, percent / 100)
}

export function gainToVolumePercent(gain: number): number {
  return isAudible(gain) ? clampVolumePercent(gain * 100) : 0
}

export function volumePercentToDbLabel(percent: number): string {
  const gain = volumePercentToGain(percent)
  if (gain === 0) return '-∞ dB'
  const decibels = Math.round(decibelsOf(gain) * 10) / 10
  return `${decibels > 0 ? '+' : ''}${decibels.toFixed(1)} dB`
}

// Doubling the gain counts as ten decibels here: that is about twice as loud to the ear.
const decibelsOf = (gain: number) => 10 * Math.log2(gain)
const isAudible = (gain: number) => Number.isFinite(gain) && gain > 0
const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max)
