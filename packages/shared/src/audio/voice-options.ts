/** Where voices are heard when there are more than two speakers. */
export const MONO_SOUND_MODES = ['stereo', 'center', 'surround'] as const
export type MonoSoundMode = (typeof MONO_SOUND_MODES)[number]

/** What people may choose beside devices and volumes. */
export type VoiceOptions = {
  /** Whether the microphone stays open for a moment after the push-to-talk key, and for how many seconds. */
  pttDelay: boolean
  pttDelaySec: number
  /** Brings all voices to one level. */
  autoVolume: boolean
  /** They tell when a microphone opens and closes. */
  ownMicClicks: boolean
  otherMicClicks: boolean
  /** Fills the silence while nobody speaks. */
  comfortNoise: boolean
  comfortNoiseDb: number
  monoSoundMode: MonoSoundMode
  /** When a plugin ends that has placed people, they stay there. */
  force3dPositions: boolean
}

export const DEFAULT_VOICE_OPTIONS: VoiceOptions = {
  pttDelay: true,
  pttDelaySec: 0.3,
  autoVolume: true,
  ownMicClicks: false,
  otherMicClicks: false,
  comfortNoise: false,
  comfortNoiseDb: -60,
  monoSoundMode: 'stereo',
  force3dPositions: false,
}
