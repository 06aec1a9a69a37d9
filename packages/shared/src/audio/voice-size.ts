export const CODEC_OPUS_VOICE = 4
export const CODEC_OPUS_MUSIC = 5

/** How much a voice takes in a channel of this codec and quality, from 0 to 10: in KiB a second. */
export function voiceKibibytes(codec: number, quality: number): number {
  return codec === CODEC_OPUS_MUSIC ? 2.4 + 1.15 * quality : 0.91 + 0.8 * quality
}
