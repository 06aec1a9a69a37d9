import { expect, test } from 'vitest'
import { createHeardOnce } from './heard-once.ts'

test('frames that come twice or late are told apart, also when somebody leaves', () => {
  let now = 1000
  const once = createHeardOnce(() => now)
  const orderOf = (...counts: number[]) => counts.map((count) => once.orderOf({ clientId: 7, count }))
  expect(orderOf(65_534, 65_535, 1, 0, 1, 2)).toEqual(['next', 'next', 'next', 'late', undefined, 'next'])
  once.left(7)
  expect(orderOf(2, 3)).toEqual([undefined, 'next'])
  now += 2000
  // Somebody else has the id by now, and a count of their own.
  expect(orderOf(2)).toEqual(['next'])
})
