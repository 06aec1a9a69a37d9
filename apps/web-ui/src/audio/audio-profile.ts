import { isRecord, withDefaults } from '../settings/kinds.ts'

/** Voice settings that people change together, with one click. */
export type AudioProfile = {
  id: string
  name: string
  /** 'default': whichever people use. */
  inputDeviceId: string
  outputDeviceId: string
  voiceActivation: boolean
  pushToTalk: boolean
  /** 0: the one that people use. With it, everything would be speech. */
  activationThreshold: number
}

export function defaultAudioProfiles(): AudioProfile[] {
  const common = { inputDeviceId: 'default', outputDeviceId: 'default', activationThreshold: 0 }
  return [
    { id: 'ptt', name: 'Push-to-Talk', ...common, voiceActivation: false, pushToTalk: true },
    { id: 'default', name: 'Dauersenden', ...common, voiceActivation: false, pushToTalk: false },
    { id: 'vad', name: 'Voice Activation', ...common, voiceActivation: true, pushToTalk: false },
  ]
}

/** An empty list counts as none. */
export function readAudioProfiles(stored: unknown): readonly AudioProfile[] | undefined {
  const [pushToTalk] = defaultAudioProfiles()
  const profiles = Array.isArray(stored) ? stored.filter(isRecord) : []
  return profiles.length > 0 ? profiles.map((profile) => withDefaults(profile, pushToTalk!)) : undefined
}
