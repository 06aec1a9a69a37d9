/** So much may come at once: key frames do, and pages try how much their line carries. */
const BURST_MS = 3000

export type Allowance = ReturnType<typeof createAllowance>

/** Lets through what was agreed, in bytes a second, and after a rest at least `leastAtOnce`. */
export function createAllowance(bytesPerSecond: number, leastAtOnce = 0) {
  let rate = bytesPerSecond
  let left = mostAtOnce()
  let countedAt = performance.now()

  function mostAtOnce(): number {
    return Math.max(leastAtOnce, (rate * BURST_MS) / 1000)
  }

  function count(now: number): number {
    left = Math.min(mostAtOnce(), left + ((now - countedAt) / 1000) * rate)
    countedAt = now
    return left
  }

  return {
    change(toBytesPerSecond: number, now: number): void {
      count(now)
      rate = toBytesPerSecond
    },
    left: count,
    take(bytes: number, now: number): boolean {
      if (bytes > count(now)) return false
      left -= bytes
      return true
    },
  }
}
