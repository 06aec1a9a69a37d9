/*
 * Checks that distinct parts merge into one record, and that the type checker refuses a second
 * `send`.
 */
import { expect, test } from 'vitest'
import { combine } from './combine.ts'

test('two subjects that claim the same key do not compile', () => {
  const chat = { send: 1, read: 2 }
  const bans = { list: 3 }
  expect(combine({ chat, bans })).toEqual({ send: 1, read: 2, list: 3 })
  // @ts-expect-error Both of them send.
  combine({ chat, bans, pokes: { send: 4 } })
})
