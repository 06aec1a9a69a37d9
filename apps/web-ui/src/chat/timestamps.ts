import { getIntlLocale, t } from '../i18n/language.ts'

const DAY_MS = 86_400_000
const HOUR_MS = 3_600_000

/** From then on a relative time is written like any other. */
export const RELATIVE_FOR_MS = 2 * HOUR_MS

/** The clock time, after the day when that is not today. */
export function formatTimestamp(time: number, now = Date.now()): string {
  const { clock, date, dateWithYear } = formats()
  const at = clock.format(time)
  // Days in which the clocks change have 23 or 25 hours.
  const daysAgo = Math.round((startOfDay(now) - startOfDay(time)) / DAY_MS)
  if (daysAgo <= 0) return at
  if (daysAgo === 1) return t('timestamp.yesterday', { time: at })
  const isThisYear = new Date(time).getFullYear() === new Date(now).getFullYear()
  return isThisYear ? `${date.format(time)} ${at}` : `${dateWithYear.format(time)}, ${at}`
}

/** How long ago it was, as people say it. */
export function formatColloquialTimestamp(time: number, now = Date.now()): string {
  const seconds = Math.max(0, Math.floor((now - time) / 1000))
  if (seconds < 10) return t('timestamp.justNow')
  if (seconds < 60) return t('timestamp.secondsAgo', { count: seconds })
  const minutes = Math.floor(seconds / 60)
  if (minutes === 1) return t('timestamp.oneMinuteAgo')
  if (minutes < 60) return t('timestamp.minutesAgo', { count: minutes })
  return minutes < 120 ? t('timestamp.oneHourAgo') : formatTimestamp(time, now)
}

export const formatExactTime = (time: number): string => formats().exact.format(time)

/** How many signs the times of a conversation take. No line moves when its seconds become minutes. */
export function mostTimeSigns(oldest: number, isRelative: boolean, now = Date.now()): number {
  const times = [formatTimestamp(oldest, now)]
  if (isRelative)
    for (const seconds of [0, 59, 60, 59 * 60, 60 * 60])
      times.push(formatColloquialTimestamp(now - seconds * 1000, now))
  if (oldest < startOfDay(now)) times.push(formatTimestamp(startOfDay(now) - 1, now))
  return Math.max(...times.map(({ length }) => length))
}

const startOfDay = (time: number) => new Date(time).setHours(0, 0, 0, 0)

let kept:
  | {
      locale: string
      clock: Intl.DateTimeFormat
      date: Intl.DateTimeFormat
      dateWithYear: Intl.DateTimeFormat
      exact: Intl.DateTimeFormat
    }
  | undefined

/** Making a format takes longer than formatting a whole conversation with it. */
function formats() {
  const locale = getIntlLocale()
  if (kept?.locale !== locale) {
    const day = { day: 'numeric', month: 'numeric' } as const
    kept = {
      locale,
      clock: new Intl.DateTimeFormat(locale, { hour: '2-digit', minute: '2-digit' }),
      date: new Intl.DateTimeFormat(locale, day),
      dateWithYear: new Intl.DateTimeFormat(locale, { ...day, year: 'numeric' }),
      exact: new Intl.DateTimeFormat(locale, { dateStyle: 'full', timeStyle: 'medium' }),
    }
  }
  return kept
}
