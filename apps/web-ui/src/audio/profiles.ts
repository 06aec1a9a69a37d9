import { brondalInvoke } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { readStored, readStoredJson, writeStored } from '../storage/stored.ts'
import { useClientStore } from '../store/client-store.ts'

/** Voice settings that people change together, with one click. */
export type AudioProfile = {
  id: string
  name: string
  /** 'default' is the system's. */
  inputDeviceId: string
  outputDeviceId: string
  voiceActivation: boolean
  pushToTalk: boolean
  activationThreshold: number
}

const PROFILES_KEY = 'brondal.audioProfiles'
const ACTIVE_PROFILE_KEY = 'brondal.audioProfile.active'

export function defaultAudioProfiles(): AudioProfile[] {
  const common = { inputDeviceId: 'default', outputDeviceId: 'default', activationThreshold: 50 }
  return [
    { id: 'ptt', name: 'Push-to-Talk', ...common, voiceActivation: false, pushToTalk: true },
    { id: 'default', name: 'Dauersenden', ...common, voiceActivation: false, pushToTalk: false },
    { id: 'vad', name: 'Voice Activation', ...common, voiceActivation: true, pushToTalk: false },
  ]
}

export function loadAudioProfiles(): AudioProfile[] {
  const stored = readStoredJson(PROFILES_KEY)
  return Array.isArray(stored) && stored.length > 0 ? stored : defaultAudioProfiles()
}

export function getActiveAudioProfileId(): string {
  return readStored(ACTIVE_PROFILE_KEY) || 'ptt'
}

export function setActiveAudioProfileId(id: string): void {
  writeStored(ACTIVE_PROFILE_KEY, id)
}

/** A step that fails ends it there, and the profile before stays the active one. */
export async function applyAudioProfile(profile: AudioProfile): Promise<void> {
  const { setVoiceMode, pushLocalEvent } = useClientStore.getState()
  await brondalInvoke('voice.setInputDevice', device(profile.inputDeviceId, 'inputDeviceName'))
  await brondalInvoke('voice.setOutputDevice', device(profile.outputDeviceId, 'outputDeviceName'))
  await setVoiceMode(profile.voiceActivation, profile.pushToTalk, profile.activationThreshold)
  setActiveAudioProfileId(profile.id)
  pushLocalEvent(t('menu.event.audioProfileActive', { name: profile.name }))
}

/** The name finds a device that the system has numbered anew. */
function device(id: string, nameSetting: 'inputDeviceName' | 'outputDeviceName') {
  return { id, name: readStored(`brondal.settings.audio.${nameSetting}`) || undefined }
}
