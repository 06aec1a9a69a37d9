/** 16 hexadecimal digits. */
export const randomPassword = (): string => crypto.randomUUID().replaceAll('-', '').slice(0, 16)

const UNITS = [
  [86_400, 'd'],
  [3600, 'h'],
  [60, 'm'],
] as const

/** How long it is until then, such as "1d 4h 10m". Both times are in seconds since 1970. */
export function remainingTime(end: number, now = Math.floor(Date.now() / 1000)): string {
  let left = end - now
  if (left <= 0) return '0'
  const parts: string[] = []
  for (const [seconds, unit] of UNITS) {
    const count = Math.floor(left / seconds)
    if (count > 0) parts.push(`${count}${unit}`)
    left %= seconds
  }
  return parts.join(' ')
}
