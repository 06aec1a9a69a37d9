/** Opus for voice, which every server takes. */
export const DEFAULT_VOICE_CODEC = 4
