const SOONEST_MS = 5

/** Lets pictures out one after the other, so that what a weak line has to carry besides never waits behind them. */
export function createPace(bytesPerSecond: () => number) {
  const waiting: { bytes: number; send(): void }[] = []
  let waitingBytes = 0
  let freeAt = 0
  let timer: NodeJS.Timeout | undefined

  function letOut(): void {
    timer = undefined
    while (waiting.length > 0 && freeAt <= performance.now()) {
      const { bytes, send } = waiting.shift()!
      waitingBytes -= bytes
      count(bytes, performance.now())
      send()
    }
    if (waiting.length > 0) timer = setTimeout(letOut, Math.max(SOONEST_MS, freeAt - performance.now()))
  }

  function count(bytes: number, now: number): void {
    freeAt = Math.max(freeAt, now - SOONEST_MS) + (bytes / bytesPerSecond()) * 1000
  }

  return {
    /** Whether it may go now. Else it has to be put. */
    lets(bytes: number, now: number): boolean {
      if (waiting.length > 0 || freeAt > now) return false
      count(bytes, now)
      return true
    },
    put(bytes: number, send: () => void): void {
      waiting.push({ bytes, send })
      waitingBytes += bytes
      timer ??= setTimeout(letOut, SOONEST_MS)
    },
    /** How long the last one waits. */
    waitMs: () => (waitingBytes / bytesPerSecond()) * 1000,
    end(): void {
      clearTimeout(timer)
      waiting.length = 0
      waitingBytes = 0
    },
  }
}
