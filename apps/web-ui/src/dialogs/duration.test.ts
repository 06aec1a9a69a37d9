import { expect, test } from 'vitest'
import { durationFromText, textOfDuration } from './duration.ts'

type Row = { typed: string; seconds?: number; shown?: string }

test.each<Row>([
  { typed: '', seconds: 0, shown: '0' },
  { typed: ' 3600 ', seconds: 3600, shown: '1h' },
  { typed: '1h', seconds: 3600, shown: '1h' },
  { typed: '1d 12h', seconds: 129_600, shown: '1d 12h' },
  { typed: '1 Tag, 90 Min.', seconds: 91_800, shown: '1d 1h 30m' },
  { typed: '2 weeks', seconds: 1_209_600, shown: '14d' },
  // Each of these could mean something else.
  ...['1h 30', '1.5h', '1 Monat', '-1', '1e3', 'h', '99999999999999999d'].map((typed) => ({ typed })),
])('"$typed" lasts $seconds seconds', ({ typed, seconds, shown }) => {
  expect(durationFromText(typed)).toBe(seconds)
  if (seconds !== undefined) expect(textOfDuration(seconds)).toBe(shown)
})
