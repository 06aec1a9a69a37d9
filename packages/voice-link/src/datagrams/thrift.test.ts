import { expect, test } from 'vitest'
import { createThrift } from './thrift.ts'

const REPORT_EVERY_MS = 100

test.each<{ when: string; roundTripsMs(at: number): number[]; speechSize: number }>([
  {
    when: 'it stands still for a moment, and several reports come at once',
    roundTripsMs: (at) => (at % 10_000 === 0 ? [430, 330, 230, 130, 30] : [30]),
    speechSize: 1,
  },
  {
    when: 'every fifth report is late',
    roundTripsMs: (at) => [at % (5 * REPORT_EVERY_MS) === 0 ? 180 : 30],
    speechSize: 1,
  },
  { when: 'it carries less than is said', roundTripsMs: (at) => [30 + at / 10], speechSize: 1 / 4 },
])('speech is as large as the line allows when $when', ({ roundTripsMs, speechSize }) => {
  const thrift = createThrift()
  for (let at = 100; at < 60_000; at += REPORT_EVERY_MS)
    for (const roundTripMs of roundTripsMs(at)) thrift.reported(roundTripMs, at, 0)
  expect(thrift.speechSize).toBe(speechSize)
})
