import { brondalInvoke } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import type { AudioProfile } from './audio-profile.ts'

export const loadAudioProfiles = (): readonly AudioProfile[] => readSetting('brondal.audioProfiles')
export const getActiveAudioProfileId = (): string => readSetting('brondal.audioProfile.active')

export function setActiveAudioProfileId(id: string): void {
  writeSetting('brondal.audioProfile.active', id)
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
  return { id, name: readSetting(`brondal.settings.audio.${nameSetting}`) || undefined }
}
