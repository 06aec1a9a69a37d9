import { isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../i18n/language.ts'
import { readSetting, useSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import type { AudioProfile } from './audio-profile.ts'
import { chooseDevice } from './choose-device.ts'

export const loadAudioProfiles = (): readonly AudioProfile[] => readSetting('brondal.audioProfiles')

/** The first profiles are stored with a name of one language each. */
const FIRST_NAMES: Record<string, TextKey> = {
  'Push-to-Talk': 'settings.audio.pushToTalk',
  'Voice Activation': 'settings.audio.voiceActivation',
  Dauersenden: 'settings.audio.continuous',
}

export const audioProfileName = ({ name }: AudioProfile): string =>
  Object.hasOwn(FIRST_NAMES, name) ? t(FIRST_NAMES[name]!) : name

/** The one that people chose last. Once the settings have changed how they talk, it is the one that says the same. */
function getActiveAudioProfileId(): string {
  const voiceActivation = readSetting('brondal.settings.audio.voiceActivation')
  const pushToTalk = readSetting('brondal.settings.audio.pushToTalk')
  const fitting = loadAudioProfiles().filter(
    (profile) => profile.voiceActivation === voiceActivation && profile.pushToTalk === pushToTalk,
  )
  const chosenId = readSetting('brondal.audioProfile.active')
  return (fitting.find(({ id }) => id === chosenId) ?? fitting[0])?.id ?? ''
}

/** For views: the active profile as it is now. */
export function useActiveAudioProfileId(): string {
  useSetting('brondal.audioProfile.active')
  useSetting('brondal.settings.audio.voiceActivation')
  useSetting('brondal.settings.audio.pushToTalk')
  return getActiveAudioProfileId()
}

function setActiveAudioProfileId(id: string): void {
  writeSetting('brondal.audioProfile.active', id)
}

/** Holds after the next start, too. A step that fails ends it there, and the profile before stays the active one. */
export async function applyAudioProfile(profile: AudioProfile): Promise<void> {
  const { setVoiceMode, pushLocalEvent } = useClientStore.getState()
  for (const direction of ['input', 'output'] as const) {
    const id = profile[`${direction}DeviceId`]
    if (!isSystemDefaultDeviceId(id)) await chooseDevice(direction, { id, name: '' })
  }
  const threshold = profile.activationThreshold || readSetting('brondal.settings.audio.activationThreshold')
  await setVoiceMode(profile.voiceActivation, profile.pushToTalk, threshold)
  setActiveAudioProfileId(profile.id)
  pushLocalEvent(t('menu.event.audioProfileActive', { name: audioProfileName(profile) }))
}
