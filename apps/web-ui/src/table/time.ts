import { getIntlLocale } from '../i18n/language.ts'

/** Of a column that holds such times, in every language. Where there is little room, names need it more. */
export const TIME_WIDTH = 'minmax(8em, 15.5em)'

const FIRST_MILLISECONDS = 1_000_000_000_000

/** When something happened. Servers count in seconds since 1970, and some in milliseconds. */
export function formatTime(time = 0): string {
  const date = new Date(time > FIRST_MILLISECONDS ? time : time * 1000)
  return time > 0 && !Number.isNaN(date.getTime()) ? date.toLocaleString(getIntlLocale()) : '—'
}
