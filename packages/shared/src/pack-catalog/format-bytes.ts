const UNITS = ['B', 'KB', 'MB', 'GB']

/** Such as "5.0 MB" or "12 KB". A dash when nobody knows. */
export function formatBytes(bytes: number): string {
  if (!(bytes > 0 && bytes < Number.POSITIVE_INFINITY)) return '—'
  let value = bytes
  let unit = 0
  for (; value >= 1024 && unit < UNITS.length - 1; unit++) value /= 1024
  return `${value.toFixed(value >= 10 || unit === 0 ? 0 : 1)} ${UNITS[unit]}`
}
