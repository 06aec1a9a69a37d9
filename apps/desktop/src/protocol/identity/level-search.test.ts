import { expect, test } from 'vitest'
import { searchKeyOffset } from '../../identity/level-search-thread.ts'
import { findKeyOffset } from './level-search.ts'
import { computeSecurityLevel, countLeadingZeroBits } from './security-level.ts'
import { generateTsIdentity } from './ts-identity.ts'

test.each([
  { digest: [0, 0, 4], level: 18 },
  { digest: [0x80], level: 7 },
  { digest: [1], level: 0 },
  { digest: Array(20).fill(0), level: 160 },
])('a digest of $digest has level $level', ({ digest, level }) => {
  expect(countLeadingZeroBits(Uint8Array.from(digest))).toBe(level)
})

// The length decides how the offset lies in the hashed words, and whether the fast way fits at all.
test.each([50, 100, 101, 102, 103, 108, 115])(
  'a key text of %i characters gets its smallest offset',
  (length) => {
    const publicKeyText = 'MEwDAgcAAgEgAiEA'.repeat(8).slice(0, length)
    for (const level of [3, 15]) {
      let smallest = 0
      while (computeSecurityLevel(publicKeyText, smallest) < level) smallest++
      expect(findKeyOffset(publicKeyText, level)).toBe(smallest)
      expect(findKeyOffset(publicKeyText, level, smallest - 1)).toBeUndefined()
    }
  },
)

test('a new identity has the level it was made for', () => {
  expect(generateTsIdentity(8).securityLevel()).toBeGreaterThanOrEqual(8)
})

test('the search aside finds the same, ends in time, and leaves the main thread free', async () => {
  const publicKeyText = generateTsIdentity(0).publicKeyBase64()
  expect(await searchKeyOffset(publicKeyText, 18, 60_000)).toBe(findKeyOffset(publicKeyText, 18))

  const before = process.threadCpuUsage()
  expect(await searchKeyOffset(publicKeyText, 100, 500)).toBeUndefined()
  expect(process.threadCpuUsage(before).user).toBeLessThan(250_000)
})
