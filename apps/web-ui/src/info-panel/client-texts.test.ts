// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { t } from '../i18n/language.ts'
import {
  formatClientVersionLabel,
  formatOnlineDuration,
  formatOwnForumAccount,
  initialsOf,
} from './client-texts.ts'

test.each([
  ['  Ada King Lovelace', 'AK'],
  ['bob', 'B'],
  ['', '?'],
])('the initials of "%s" are %s', (nickname, initials) => {
  expect(initialsOf(nickname)).toBe(initials)
})

test.each([
  [90_061, '1 Tag 1 Stunden 1 Minuten 1 Sekunden'],
  [172_800, '2 Tage 0 Stunden 0 Minuten 0 Sekunden'],
  // The server's clock may be ahead of ours.
  [-5, '0 Tage 0 Stunden 0 Minuten 0 Sekunden'],
])('%d seconds are %s', (seconds, text) => {
  expect(formatOnlineDuration(seconds, t)).toBe(text)
})

test.each([
  { version: '2.1.0 [Build: 1700000000]', platform: 'Linux', label: '2.1.0 on Linux' },
  { version: '2.1.0 [Build: 1700000000]', platform: '', label: '2.1.0 [Build: 1700000000]' },
  { version: 'Unbekannt', platform: 'Linux', label: 'Linux' },
  { version: '', platform: undefined, label: 'unbekannt' },
])('the version "$version" on "$platform" reads "$label"', ({ version, platform, label }) => {
  expect(formatClientVersionLabel(version, platform, t)).toBe(label)
})

test('the own forum account tells what it is', () => {
  const account = { username: 'ada', userId: 1, verified: true, isStaff: true, isPremium: true }
  expect(formatOwnForumAccount(account, t)).toBe('ada (Team) (Premium)')
  expect(formatOwnForumAccount(null, t)).toBeUndefined()
})
