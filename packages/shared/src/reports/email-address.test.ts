/*
 * Checks which texts pass as email addresses, and that a huge one is turned down quickly.
 */
import { expect, test } from 'vitest'
import { isEmailAddress } from './email-address.ts'

test.each([
  { text: 'ada@voice.test', is: true },
  { text: 'a.b+c@x.voice.test', is: true },
  { text: 'ada@voice', is: false },
  { text: 'ada@.test', is: false },
  { text: 'ada@voice.', is: false },
  { text: '@voice.test', is: false },
  { text: 'a da@voice.test', is: false },
  { text: 'ada@bert@voice.test', is: false },
])('"$text" is an email address: $is', ({ text, is }) => {
  expect(isEmailAddress(text)).toBe(is)
})

test('a long text holds nobody up', () => {
  // Counts microseconds of this thread's own CPU time, so the limit below is two seconds and a
  // busy machine doesn't fail the test.
  const before = process.threadCpuUsage()
  expect(isEmailAddress(`ada@${'.'.repeat(300_000)}@`)).toBe(false)
  expect(process.threadCpuUsage(before).user).toBeLessThan(2_000_000)
})
