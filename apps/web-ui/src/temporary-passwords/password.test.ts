import { expect, test } from 'vitest'
import { remainingTime } from './password.ts'

test.each([
  { left: 90_061, shown: '1d 1h 1m' },
  { left: 3600, shown: '1h' },
  { left: 30, shown: '' },
  { left: -5, shown: '0' },
])('a password that ends in $left seconds shows "$shown"', ({ left, shown }) => {
  expect(remainingTime(1_700_000_000 + left, 1_700_000_000)).toBe(shown)
})
