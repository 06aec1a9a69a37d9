/**
 * Turns raw numbers into the text shown for sizes, rates, counts, percentages and durations.
 * Except for formatDuration, the exported functions are wrapped in unlessUnknown, which answers a
 * dash for negative, NaN or infinite input.
 */
const UNITS = ['Bytes', 'KiB', 'MiB', 'GiB', 'TiB']
/** The server has not told it. */
const UNKNOWN = '—'

const unlessUnknown = (format: (value: number) => string) => (value: number) =>
  Number.isFinite(value) && value >= 0 ? format(value) : UNKNOWN

export const formatBytes = unlessUnknown((bytes) => {
  let value = bytes
  let unit = 0
  // Stops at the last unit, so 2 ** 50 bytes read 1024.00 TiB instead of running past the end of
  // UNITS.
  for (; value >= 1024 && unit < UNITS.length - 1; unit++) value /= 1024
  return `${value.toFixed(unit === 0 ? 0 : 2)} ${UNITS[unit]}`
})

export const formatRate = unlessUnknown((bytesPerSecond) => `${formatBytes(bytesPerSecond)}/s`)

export const formatCount = unlessUnknown((count) => {
  if (count >= 1_000_000) return `${(count / 1_000_000).toFixed(2)} M`
  if (count >= 1000) return `${(count / 1000).toFixed(2)} k`
  return Number.isInteger(count) ? String(count) : count.toFixed(2)
})

export const formatPercent = unlessUnknown((percent) => `${percent.toFixed(2)} %`)

/** Such as 59:59 or 1:00:00. */
export function formatDuration(milliseconds: number): string {
  // Part seconds are cut off, not rounded: 59999 ms gives 59, and a negative time counts as 0.
  const total = Math.max(0, Math.floor(milliseconds / 1000))
  const hours = Math.floor(total / 3600)
  const [minutes, seconds] = [Math.floor(total / 60) % 60, total % 60].map((part) =>
    String(part).padStart(2, '0'),
  )
  return `${hours > 0 ? `${hours}:` : ''}${minutes}:${seconds}`
}
