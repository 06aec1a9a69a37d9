// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import {
  contactAllowsWhisper,
  getContact,
  loadContacts,
  removeContact,
  saveContactDefaults,
  setContactStatus,
  subscribeContactsChanged,
  touchContactsFromTree,
  upsertContact,
} from './contacts.ts'
import { DEFAULT_CONTACT_DEFAULTS, DEFAULT_IGNORE } from './defaults.ts'
import { contactListLabel } from './display-name.ts'
import { formatLastSeen } from './last-seen.ts'

const CONTACTS_KEY = 'brondal.contacts.v1'

beforeEach(() => localStorage.clear())

test('whoever is blocked is not heard, and is heard again when forgiven', () => {
  // The display mode shows that a contact made by blocking still takes what blocking does not set
  // from the defaults.
  saveContactDefaults({ ...DEFAULT_CONTACT_DEFAULTS, displayMode: 'nickname-only' })
  // Not a contact yet, which is something else than a no.
  expect(contactAllowsWhisper('bob')).toBeUndefined()
  setContactStatus('bob', 'blocked', ' Bob ')
  // The id is trimmed for the lookup as the nickname was for storing.
  expect(getContact(' bob ')).toMatchObject({
    nickname: 'Bob',
    displayMode: 'nickname-only',
    whisper: 'deny',
    ignore: { ...DEFAULT_IGNORE, mute: true, privateChat: true, poke: true },
  })
  upsertContact('bob', { whisper: 'allow' })
  // The stored 'allow' counts for nothing as long as the status is 'blocked'.
  expect(contactAllowsWhisper('bob')).toBe(false)
  // No nickname is given here, so the one from before stays.
  expect(setContactStatus('bob', 'friend')).toMatchObject({ nickname: 'Bob', ignore: DEFAULT_IGNORE })
  expect(contactAllowsWhisper('bob')).toBe(true)
  removeContact('bob')
  expect(loadContacts()).toEqual([])
})

test('what was stored by hand or by earlier versions', () => {
  localStorage.setItem(
    CONTACTS_KEY,
    JSON.stringify([
      { uniqueId: 'a\\/b\\s', nickname: 'Old', status: 'enemy', lastSeenAt: 'yesterday' },
      { uniqueId: 'a/b', nickname: 'Zoe' },
      { uniqueId: ' ', nickname: 'Nobody' },
      { uniqueId: 'c', nickname: 'Yan', customName: 'Abe', ignore: { poke: 1 } },
      null,
    ]),
  )
  // The first id unescapes and trims to a/b, so the later record, Zoe, replaces Old. The blank id
  // and the null are dropped. An unknown status becomes the usual one, and poke: 1 reads as true.
  // Yan comes first because the custom name Abe sorts before Zoe.
  expect(loadContacts()).toMatchObject([
    { uniqueId: 'c', status: 'acquaintance', ignore: { ...DEFAULT_IGNORE, poke: true } },
    { uniqueId: 'a/b', nickname: 'Zoe' },
  ])
  // Text that is not JSON reads as no contacts instead of throwing.
  localStorage.setItem(CONTACTS_KEY, '{')
  expect(loadContacts()).toEqual([])
})

test('contacts remember where they were seen, without a write for every look', () => {
  upsertContact('bob', { nickname: 'Bob' })
  // Subscribed after the contact was made, so only the looks below are counted.
  const changed = vi.fn()
  const stop = subscribeContactsChanged(changed)
  const see = (nickname: string, now: number) =>
    touchContactsFromTree(
      [
        { uniqueId: 'bob', nickname },
        { uniqueId: null, nickname: 'Eve' },
      ],
      'One',
      now,
    )
  // Bob was never seen, so the first look is written.
  see('Bob', 100_000)
  // 29,999 ms later with nothing new: one short of the limit, so no write.
  see('Bob', 129_999)
  expect([changed.mock.calls.length, getContact('bob')?.lastSeenAt]).toEqual([1, 100_000])
  // A new name is written at once, but the time stays at 100,000.
  see('Bobby', 129_999)
  // Exactly 30,000 ms after the noted time counts as seen again. The missing name leaves Bobby in
  // place.
  see('', 130_000)
  stop()
  expect(changed).toHaveBeenCalledTimes(3)
  expect(getContact('bob')).toMatchObject({ nickname: 'Bobby', lastSeenAt: 130_000, lastSeenServer: 'One' })
})

// A server name of 28 characters is shown whole, and one of 30 is cut to 26 and an ellipsis.
test.each([
  { seen: {}, reads: 'Noch nicht gesehen' },
  { seen: { lastSeenAt: new Date(2026, 0, 5).getTime() }, reads: '05.01.2026' },
  {
    seen: { lastSeenAt: new Date(2026, 0, 5).getTime(), lastSeenServer: 'x'.repeat(28) },
    reads: `05.01.2026 auf ${'x'.repeat(28)}`,
  },
  {
    seen: { lastSeenAt: new Date(2026, 0, 5).getTime(), lastSeenServer: 'x'.repeat(30) },
    reads: `05.01.2026 auf ${'x'.repeat(26)}…`,
  },
])('a contact was seen "$reads"', ({ seen, reads }) => {
  // With neither nickname nor custom name, the label falls back to the first twelve characters of
  // the unique id.
  const contact = upsertContact('abcdefghijklmnop', { displayMode: 'nickname-only', ...seen })
  expect([formatLastSeen(contact), contactListLabel(contact)]).toEqual([reads, 'abcdefghijkl'])
})
