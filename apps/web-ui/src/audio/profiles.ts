import { isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import { t } from '../i18n/language.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import type { AudioProfile } from './audio-profile.ts'
import { chooseDevice } from './choose-device.ts'

export const loadAudioProfiles = (): readonly AudioProfile[] => readSetting('brondal.audioProfiles')
export const getActiveAudioProfileId = (): string => readSetting('brondal.audioProfile.active')

export function setActiveAudioProfileId(id: string): void {
  writeSetting('brondal.audioProfile.active', id)
}

/** Holds after the next start, too. A step that fails ends it there, and the profile before stays the active one. */
export async function applyAudioProfile(profile: AudioProfile): Promise<void> {
  const { setVoiceMode, pushLocalEvent } = useClientStore.getState()
  for (const direction of ['input', 'output'] as const) {
    const id = profile[`${direction}DeviceId`]
    if (!isSystemDefaultDeviceId(id)) await chooseDevice(direction, { id, name: '' })
  }
  await setVoiceMode(profile.voiceActivation, profile.pushToTalk, profile.activationThreshold)
  setActiveAudioProfileId(profile.id)
  pushLocalEvent(t('menu.event.audioProfileActive', { name: profile.name }))
}
