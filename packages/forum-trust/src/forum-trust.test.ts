/*
 * Checks how signatures, documents, accounts and badges of the forum are read. The signatures are
 * fixed samples that must match keys `verifyForumSignature` knows, and the age checks are handed
 * their time, so no clock matters.
 */
import { expect, test } from 'vitest'
import { badgeImageExtension, parseForumBadges } from './badges.ts'
import { decodeForumPayload, forumIsExpired, forumShouldRenew, readForumAccount } from './document.ts'
import { verifyForumSignature } from './keys.ts'
import { isPermanentTeamBadge } from './team-badge.ts'

const HOUR = 60 * 60 * 1000

// Each proof belongs to its document character by character, the leading blanks of the first
// included. Changing a document here needs a new signature.
test.each([
  {
    key: 'current',
    document: '  {"user_name":"Ada","user_id":7}',
    proof:
      'JThQ+kgSNaSP1uDj1tXo1UZWCBjUU2ypBczJpM9KxBla2y0+bCcoKF/THOLfWgvzpY/JMO+9pnj6llvZ92PiGQlK6Rqm59GWYgBYwNkBrjeYHKJmeqirQVKs0J9A+ZmDRULJT/bkMkyBQLa+EJi0o68sKLb5GyvISSkvS9XF7V4GF/f6M2CXOU3p6ZDWuORv+FMiSzAT2rp84TuEr+15jtY9YHMiVxwDTvAU5IMFWmWGZRfQ9+/eTEnoRNIT04H+wDt/7UMNeE8uyq7K/awADBzQp7/JXQrAONtFqcggXVV+dDwawY3AbkGs3hNvVdTuDVhENjmuQ6sz7gdHvnQvmg==',
  },
  {
    key: 'former',
    document: '{"user_name":"Bert","user_id":"8"}',
    proof:
      'iXl6eGJgcIzVMjCyU6FR+4roUdUTXiBh+wVzlT4o273lMNTktvOaG57WC8+QaY0gE6dkVVdqhI8kd5b8qawXV7EfyDgl+/DawxYeQp75WXcurF3DSYcO9rS3VA7HLTeTh7d+eSHwnnOYYqHR6WT5qGJ7HDpIdthCYjv4JOdIoSFX9OL2L4Hnjwx9H1iMPvsJDkm7vWT9vPM7lHTTjZCC+us4bGIPsZAqc0SfbOdtb+4W9W1ufgazX7U6VgallGUQzsUvPbY8omXKCvqhXL++7W1jt3lUd4SWlcsbg4TaokYjnGdTIEfWKnBZQyHyuxNSL2/60k9ga96yuIK16YI7vQ==',
  },
])('what the $key key has signed counts, to the last blank', ({ document, proof }) => {
  expect(verifyForumSignature(document, proof)).toBe(true)
  expect(verifyForumSignature(`${document} `, proof)).toBe(false)
  // This changes the first digit, so user 7 or 8 becomes user 1.
  expect(verifyForumSignature(document.trim().replace(/\d/, '1'), proof)).toBe(false)
  expect(verifyForumSignature(document, 'no proof')).toBe(false)
})

test('a document in base64url keeps its blanks, and anything else is none', () => {
  // The "??>" falls on a group of three bytes and becomes "Pz8-", with a "-" where plain base64
  // has "+".
  const document = ' {"user_name":"Jörg ??>"}'
  expect(decodeForumPayload(`${Buffer.from(document).toString('base64url')}\n`)).toBe(document)
  for (const raw of [undefined, ' ', 'aGVsbG8']) expect(decodeForumPayload(raw)).toBeUndefined()
})

// Issued at 0, a document is as old as the time passed in. The limits themselves still count as in
// time: at exactly 24 hours no renewal is due. Without a number as its date, it never gets too
// old.
test.each([
  { dataAge: 0, hours: 24, renew: false, expired: false },
  { dataAge: '0', hours: 25, renew: true, expired: false },
  { dataAge: 0, hours: 49, renew: true, expired: true },
  { dataAge: null, hours: 1000, renew: false, expired: false },
])('a document of $dataAge after $hours hours', ({ dataAge, hours, renew, expired }) => {
  const document = JSON.stringify({ data_age: dataAge })
  expect(forumShouldRenew(document, hours * HOUR)).toBe(renew)
  expect(forumIsExpired(document, hours * HOUR)).toBe(expired)
})

test('the document says who somebody is, also where numbers are texts', () => {
  // Only a real `true` makes somebody staff, so 1 does not, while the group "5" is turned into a
  // number and gives premium.
  expect(readForumAccount('{"user_id":"12","user_name":"Ada","is_staff":1,"user_groups":["5"]}')).toEqual({
    userId: 12,
    username: 'Ada',
    isStaff: false,
    isPremium: true,
  })
  for (const text of ['null', '[]', '{', '7']) expect(readForumAccount(text)).toBeUndefined()
})

test('badges come in the order of their slots, each with a name and an image', () => {
  // Slot 1 comes before slot 2, and the badge without a slot last. A missing name falls back to
  // the slug, a blank one to the id. The last three entries have no usable id and are dropped.
  const raw = [
    { id: 3 },
    { id: '2', slot: 2, name: ' ' },
    { id: 9, slot: 1, slug: 'early' },
    { id: 0 },
    null,
    5,
  ]
  expect(
    parseForumBadges(raw).map(({ id, name, imageUrl }) => [id, name, imageUrl.split('/').at(-1)]),
  ).toEqual([
    [9, 'early', 'badge-9.png'],
    [2, 'Badge 2', 'badge-2.png'],
    [3, 'Badge 3', 'badge-3.png'],
  ])
})

// "Team" must be a whole word, unless a prefix such as "brd-" precedes it: then "teamster" counts
// as well.
test.each([
  ['Team', true],
  ['The Stuff!', true],
  ['my_brd-teamster', true],
  ['Teamwork', false],
  ['Early Bird', false],
])('whether "%s" is a badge of the team: %s', (name, isTeam) => {
  expect(isPermanentTeamBadge({ name })).toBe(isTeam)
})

// Without an extension, ".example" is no match, since a slash follows it. Here "jpeg" stays as it
// is; `writtenExtension` would make it "jpg".
test.each([
  ['https://a.example/badge-1.JPEG?v=2', 'jpeg'],
  ['https://a.example/badge-1.svg#x', 'svg'],
  ['https://a.example/badge-1', 'png'],
  ['https://a.example/badge-1.exe', 'png'],
])('the image type of %s', (address, extension) => {
  expect(badgeImageExtension(address)).toBe(extension)
})
