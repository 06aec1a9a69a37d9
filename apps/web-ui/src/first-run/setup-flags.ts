import { readSetting, type SettingKey, writeSetting } from '../settings/settings.ts'
import { readStored } from '../storage/stored.ts'

/** Nobody has stored any of these who is new here. */
const SIGNS_OF_EARLIER_USE: SettingKey[] = [
  'brondal.client.lastNickname',
  'brondal.settings.audio.inputDeviceId',
  'brondal.settings.audio.outputDeviceId',
  'brondal.settings.profiles.defaultId',
]
const SETUP_COMPLETED_KEY = 'brondal.settings.setup.completed'
const NICK_PROMPT_SESSION_KEY = 'brondal.session.nicknamePromptShown'

export const hasPriorClientUse = (): boolean => SIGNS_OF_EARLIER_USE.some((key) => readStored(key) !== null)

export const isSetupWizardCompleted = (): boolean => readSetting(SETUP_COMPLETED_KEY) === '1'
export const markSetupWizardCompleted = (): unknown => writeSetting(SETUP_COMPLETED_KEY, '1')

/** Whoever was interrupted has not completed it, whatever else they have stored by now. */
export const wasSetupWizardOpened = (): boolean => readSetting(SETUP_COMPLETED_KEY) === '0'
export const markSetupWizardOpened = (): unknown => writeSetting(SETUP_COMPLETED_KEY, '0')

/** This holds until the program ends, also when the window loads anew. */
export function wasNicknamePromptShownThisSession(): boolean {
  try {
    return sessionStorage.getItem(NICK_PROMPT_SESSION_KEY) === '1'
  } catch {
    return false
  }
}

export function markNicknamePromptShownThisSession(): void {
  try {
    sessionStorage.setItem(NICK_PROMPT_SESSION_KEY, '1')
  } catch {}
}
