/*
 * Pins down how versions are written and compared: the four numbers decide first, and the build
 * time counts only between equal numbers and only when asked for.
 */
import { expect, test } from 'vitest'
import { toVersion, Version } from './version.ts'

const T = 1_735_689_600_000
const version = (text: string, timestamp = 0) => {
  // '2.14.1-3' gives 2, 14, 1 and 3. Without a hyphen the build stays undefined, and the
  // constructor makes it 0.
  const [major = 0, minor = 0, patch = 0, build] = text.split(/[.-]/).map(Number)
  return new Version(major, minor, patch, build, timestamp)
}

test.each([
  { one: version('2.14.1'), short: '2.14.1', long: '2.14.1' },
  { one: version('2.14.1-3', T), short: '2.14.1-3', long: `2.14.1-3 [${T}]` },
  {
    one: toVersion({ major: 2, minor: 0, patch: 0, buildIndex: 4, build: 2 }),
    short: '2.0.0-4',
    long: '2.0.0-4',
  },
])('$long is written as $short too', ({ one, short, long }) => {
  expect([one.toString(), one.toString(true)]).toEqual([short, long])
})

test.each([
  { newer: version('3.0.0'), older: version('2.99.99-9', T) },
  { newer: version('2.14.2'), older: version('2.14.1-9', T) },
  { newer: version('2.14.1-3', T), older: version('2.14.1-2', T + 1) },
  { newer: version('2.14.1-3', T + 1), older: version('2.14.1-3', T), byTime: true },
  { newer: version('2.14.1-3', T), older: version('2.14.1-3'), byTime: true },
])('$newer is newer than $older', ({ newer, older, byTime = false }) => {
  // Asked both ways round, since a comparison that always said yes would pass the first half.
  expect([newer.newerThan(older, true), older.newerThan(newer, true)]).toEqual([true, false])
  // Without times, pairs that differ only in their time are no longer newer.
  expect(newer.newerThan(older)).toBe(!byTime)
})

test('a build without a time equals all of its numbers', () => {
  // An unknown time matches any, so two builds can both equal a third one and yet differ from each
  // other, as T and T + 1 do.
  expect(version('2.14.1-3', T).equals(version('2.14.1-3'))).toBe(true)
  expect(version('2.14.1-3', T).equals(version('2.14.1-3', T + 1))).toBe(false)
  // The build number counts too: 0.0.0-1 is no development version.
  expect([version('0.0.0', T), version('0.0.0-1')].map((one) => one.isDevelopmentVersion())).toEqual([
    true,
    false,
  ])
})
