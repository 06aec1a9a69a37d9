const SOONEST_MS = 5

/**
 * Lets pictures out one after the other, no faster than the line carries them: so whatever else has to go there never
 * waits behind them.
 */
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
      send()
    }
    if (waiting.length > 0) timer = setTimeout(letOut, Math.max(SOONEST_MS, freeAt - performance.now()))
  }

  return {
    /** Has it sent when its turn comes, which may be at once. */
    pass(bytes: number, now: number, send: () => void): void {
      if (waiting.length === 0 && freeAt <= now) {
        send()
        return
      }
      waiting.push({ bytes, send })
      waitingBytes += bytes
      timer ??= setTimeout(letOut, SOONEST_MS)
    },
    /** All that is sent counts, also what never waits. */
    sent(bytes: number, now: number): void {
      freeAt = Math.max(freeAt, now - SOONEST_MS) + (bytes / bytesPerSecond()) * 1000
    },
    pause(ms: number, now: number): void {
      freeAt = Math.max(freeAt, now) + ms
    },
    get waitingBytes() {
      return waitingBytes
    },
    /** How long one would wait that comes now. */
    waitMs: (now: number) => Math.max(0, freeAt - now) + (waitingBytes / bytesPerSecond()) * 1000,
    end(): void {
      clearTimeout(timer)
      waiting.length = 0
    },
  }
}
