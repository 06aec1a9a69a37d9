/*
 * Pins down the edges of the helpers behind the ban list: how durations round, whose ban counts as
 * one's own, and what a search finds.
 */
import type { BanEntry } from '@brondal/shared/bans/records.ts'
import { expect, test } from 'vitest'
import { bannedTarget, durationText, isOwnBan, matchesSearch } from './rows.ts'

const ban = (more: Partial<BanEntry>): BanEntry => ({ banId: 17, reason: '', durationSeconds: 0, ...more })

test.each([
  [-1, 'banList.permanent'],
  [0, 'banList.permanent'],
  [59, '59s'],
  [3599, '59m'],
  [90_000, '1d'],
])('%i seconds read as "%s"', (seconds, text) => {
  // `t` gives back its key here, so the expected text depends on no language.
  expect(durationText(seconds, (key) => key)).toBe(text)
})

test.each([
  { by: { invokerUid: 'ada=', invokerName: 'Somebody' }, isOwn: true },
  { by: { invokerName: 'ADA' }, isOwn: true },
  { by: { invokerUid: 'bob=', invokerName: 'Bob' }, isOwn: false },
  { by: {}, isOwn: false },
])('a ban by $by is own: $isOwn', ({ by, isOwn }) => {
  expect(isOwnBan(ban(by), { nickname: 'Ada', uniqueId: 'ada=' })).toBe(isOwn)
  // Without a known identity no ban is one's own, not even one that names nobody.
  expect(isOwnBan(ban(by), { nickname: '', uniqueId: '' })).toBe(false)
})

test('the search looks at everything that a row shows', () => {
  const eve = ban({ uid: 'e=', lastNickname: 'Eve', reason: 'Spam', invokerName: 'Ada' })
  // 'bob' alone drops out: ' eVe' is trimmed and compared in lower case, and an empty search
  // matches.
  const found = [' eVe', 'spam', 'ada', '17', 'bob', ''].filter((search) => matchesSearch(eve, search))
  expect(found).toEqual([' eVe', 'spam', 'ada', '17', ''])
  expect(bannedTarget(eve)).toBe('Eve (e=)')
})
