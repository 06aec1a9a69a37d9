/** So much may come at once: key frames do, and pages try how much their line carries. */
const BURST_MS = 3000

/** Lets through what was agreed, in bytes a second. */
export function createAllowance(bytesPerSecond: number) {
  let rate = bytesPerSecond
  let left = (rate * BURST_MS) / 1000
  let countedAt = 0

  return {
    change(toBytesPerSecond: number): void {
      rate = toBytesPerSecond
    },
    take(bytes: number, now: number): boolean {
      left = Math.min((rate * BURST_MS) / 1000, left + ((now - countedAt) / 1000) * rate)
      countedAt = now
      if (bytes > left) return false
      left -= bytes
      return true
    },
  }
}
