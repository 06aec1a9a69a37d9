import { expect, test } from 'vitest'
import { createAttempts } from './attempts.ts'

test('strangers share few guesses at an account, and take none from its owner', () => {
  const attempts = createAttempts()
  const guess = (from: string) => !!attempts.guess('ada', from)
  const guesses = Array.from({ length: 4_000 }, (_, count) => `203.0.113.${count % 200}`).filter(guess)
  // Five of each, and fifty in common.
  expect(guesses).toHaveLength(1_050)
  // Thousands of networks that one line has count as one.
  expect(Array.from({ length: 100 }, (_, count) => `2001:db8:7:${count}::1`).filter(guess)).toHaveLength(5)
  expect(guess('198.51.100.7')).toBe(true)
})

test.each([
  { who: 'somebody who tries much', before: 0, placeOf: () => undefined },
  { who: 'a crowd of accounts at one address', before: 30, placeOf: () => `${Math.random()}` },
])('$who waits for who has just come, and is refused when too many wait', async ({ before, placeOf }) => {
  const { inTurn } = createAttempts()
  for (let count = 0; count < before; count++) await inTurn('203.0.113.7', async () => {}, placeOf())
  const work = Promise.withResolvers<void>()
  const begun: string[] = []
  const ask = (from: string, place?: string) =>
    inTurn(
      from,
      () => {
        begun.push(from)
        return work.promise
      },
      place,
    )
  const half = () => Array.from({ length: 15 }, () => ask('203.0.113.7', placeOf()))
  const settled = Promise.allSettled([...half(), ask('198.51.100.7'), ...half()])
  work.resolve()
  const refused = (await settled).filter(({ status }) => status === 'rejected')
  expect([refused.length, begun.indexOf('198.51.100.7')]).toEqual([8, 3])
})
