/*
 * Names some pairs of codec and quality, and translates from name to pair and back. It also writes
 * out the bandwidth a pair needs.
 */
import { CODEC_OPUS_MUSIC, CODEC_OPUS_VOICE, voiceKibibytes } from '@brondal/shared/audio/voice-size.ts'

type Sound = { codec: number; codecQuality: number }

const PRESETS = {
  mobile: { codec: CODEC_OPUS_VOICE, codecQuality: 3 },
  desktop: { codec: CODEC_OPUS_VOICE, codecQuality: 6 },
  music: { codec: CODEC_OPUS_MUSIC, codecQuality: 7 },
} satisfies Record<string, Sound>

type AudioPreset = keyof typeof PRESETS
/**
 * The order of the keys is the order in which people see the presets.
 */
export const AUDIO_PRESETS = Object.keys(PRESETS) as AudioPreset[]

export const applyPreset = (preset: AudioPreset): Sound => PRESETS[preset]

/**
 * Both values must match exactly: the voice codec with quality 7 fits no preset and gives
 * "custom".
 */
export function detectPreset(codec: number, quality: number): AudioPreset | 'custom' {
  const isMeant = (preset: AudioPreset) =>
    PRESETS[preset].codec === codec && PRESETS[preset].codecQuality === quality
  return AUDIO_PRESETS.find(isMeant) ?? 'custom'
}

export function formatBandwidth(codec: number, quality: number): string {
  return `${voiceKibibytes(codec, quality).toFixed(2)} KiB/s`
}
