/*
 * Feeds a table of figures to four formatters and pins the exact text at unit borders, for
 * fractions and for negative or NaN input.
 */
import { expect, test } from 'vitest'
import { formatBytes, formatCount, formatDuration, formatRate } from './format.ts'

test.each([
  { format: formatBytes, values: { 1023.5: '1024 Bytes', 1536: '1.50 KiB', [2 ** 50]: '1024.00 TiB' } },
  { format: formatCount, values: { 999.5: '999.50', 999999: '1000.00 k', 1000000: '1.00 M' } },
  { format: formatRate, values: { 0: '0 Bytes/s', '-1': '—', NaN: '—' } },
  { format: formatDuration, values: { 59999: '00:59', 3599000: '59:59', 3600000: '1:00:00', '-1': '00:00' } },
])('figures read $values', ({ format, values }) => {
  // Object keys are strings, so Number makes '-1' and 'NaN' figures again.
  for (const [value, text] of Object.entries(values)) expect(format(Number(value))).toBe(text)
})
