/** How voice activation hears speech: by level, by recognising speech, or by both. */
export const VOICE_ACTIVATION_MODES = ['volume-gate', 'automatic', 'hybrid'] as const
export type VoiceActivationMode = (typeof VOICE_ACTIVATION_MODES)[number]

/** An unknown mode, stored or sent, counts as the level gate. */
export function toVoiceActivationMode(value: unknown): VoiceActivationMode {
  return VOICE_ACTIVATION_MODES.find((mode) => mode === value) ?? 'volume-gate'
}
