import type { ForumIdentity } from '@brondal/shared/forum/records.ts'
import type { Translator } from '@brondal/shared/i18n/translator.ts'

type Translate = Translator['t']

/** Of the first two words of a nickname. */
export function initialsOf(nickname: string): string {
  const words = nickname.trim().split(/\s+/).slice(0, 2)
  return (
    words
      .map(([first = '']) => first)
      .join('')
      .toUpperCase() || '?'
  )
}

export function formatOnlineDuration(seconds: number, t: Translate): string {
  const whole = Math.max(0, Math.floor(seconds))
  const days = Math.floor(whole / 86_400)
  return t('timestamp.onlineDuration', {
    days,
    dayLabel: t(days === 1 ? 'timestamp.day' : 'timestamp.days'),
    hours: Math.floor(whole / 3600) % 24,
    minutes: Math.floor(whole / 60) % 60,
    seconds: whole % 60,
  })
}

/** Without the number of the build. Of a client that hides its version, people see the platform. */
export function formatClientVersionLabel(version: string, platform = '', t: Translate): string {
  const full = version.trim()
  const system = platform.trim()
  if (!full || full === t('info.unknown')) return system || full || t('common.unknown')
  return system ? `${full.split(' ', 1)} on ${system}` : full
}

export function formatOwnForumAccount(account: ForumIdentity | null, t: Translate): string | undefined {
  if (!account) return undefined
  const { username, isStaff, isPremium } = account
  return [username, isStaff && `(${t('common.team')})`, isPremium && `(${t('common.premium')})`]
    .filter(Boolean)
    .join(' ')
}
