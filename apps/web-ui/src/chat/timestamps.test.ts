// @vitest-environment jsdom
import { LOCALES } from '@brondal/shared/i18n/languages.ts'
import { expect, test } from 'vitest'
import { showLanguage } from '../i18n/language.ts'
import { formatColloquialTimestamp, formatTimestamp, mostTimeSigns } from './timestamps.ts'

const now = new Date(2026, 2, 30, 0, 10).getTime()
const before = (seconds: number) => now - seconds * 1000

test.each([
  { time: before(-60), fixed: '00:11', relative: 'gerade eben' },
  { time: before(59), fixed: '00:09', relative: 'vor 59 Sekunden' },
  { time: before(60), fixed: '00:09', relative: 'vor 1 Minute' },
  { time: before(20 * 60), fixed: 'gestern 23:50', relative: 'vor 20 Minuten' },
  { time: before(119 * 60), fixed: 'gestern 22:11', relative: 'vor 1 Stunde' },
  { time: before(120 * 60), fixed: 'gestern 22:10', relative: 'gestern 22:10' },
  { time: new Date(2026, 2, 28, 9, 5).getTime(), fixed: '28.3. 09:05', relative: '28.3. 09:05' },
  { time: new Date(2025, 11, 31, 9, 5).getTime(), fixed: '31.12.2025, 09:05', relative: '31.12.2025, 09:05' },
])('$fixed is also $relative', ({ time, fixed, relative }) => {
  expect([formatTimestamp(time, now), formatColloquialTimestamp(time, now)]).toEqual([fixed, relative])
})

test.each(LOCALES)('no line moves while it grows older (%s)', async (locale) => {
  await showLanguage(locale)
  const ages = [59, ...Array.from({ length: 119 }, (_, minutes) => minutes * 60)]
  const lengths = ages.map((seconds) => formatColloquialTimestamp(before(seconds), now).length)
  expect(mostTimeSigns(now, true, now)).toBe(Math.max(...lengths))
})
