export const CODEC_OPUS_VOICE = 4
export const CODEC_OPUS_MUSIC = 5

type Sound = { codec: number; codecQuality: number }

const PRESETS = {
  mobile: { codec: CODEC_OPUS_VOICE, codecQuality: 3 },
  desktop: { codec: CODEC_OPUS_VOICE, codecQuality: 6 },
  music: { codec: CODEC_OPUS_MUSIC, codecQuality: 7 },
} satisfies Record<string, Sound>

type AudioPreset = keyof typeof PRESETS
export const AUDIO_PRESETS = Object.keys(PRESETS) as AudioPreset[]

export const applyPreset = (preset: AudioPreset): Sound => PRESETS[preset]

export function detectPreset(codec: number, quality: number): AudioPreset | 'custom' {
  const isMeant = (preset: AudioPreset) =>
    PRESETS[preset].codec === codec && PRESETS[preset].codecQuality === quality
  return AUDIO_PRESETS.find(isMeant) ?? 'custom'
}

export function formatBandwidth(codec: number, quality: number): string {
  const kibibytes = codec === CODEC_OPUS_MUSIC ? 2.4 + 1.15 * quality : 0.91 + 0.8 * quality
  return `${kibibytes.toFixed(2)} KiB/s`
}
