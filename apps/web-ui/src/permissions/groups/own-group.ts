import { t } from '../../i18n/language.ts'
import { confirmOnActiveTab } from '../../text-input/tab-prompt.ts'

// Whoever takes a group from themselves may lose the right to give it back.

export function confirmLeavingOwnGroup(group: string): Promise<boolean> {
  return confirmOnActiveTab({ question: t('groups.confirmLeaving', { group }), act: t('groups.leave') })
}

export function confirmOwnChannelGroup(group: string): Promise<boolean> {
  return confirmOnActiveTab({ question: t('groups.confirmChange', { group }), act: t('groups.change') })
}
