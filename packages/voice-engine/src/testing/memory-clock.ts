/** A time that passes only with `run`: an evening takes seconds, and is the same each time. */
export function memoryClock() {
  const waiting: { atMs: number; action: () => void }[] = []
  let nowMs = 0

  return {
    now: () => nowMs,

    /** Such as a packet that is on its way. */
    later(delayMs: number, action: () => void): void {
      const atMs = nowMs + delayMs
      const last = waiting.findLastIndex((one) => one.atMs <= atMs)
      waiting.splice(last + 1, 0, { atMs, action })
    },

    /** Does all that is due meanwhile, in its order. */
    run(durationMs: number): void {
      const endMs = nowMs + durationMs
      while (waiting[0] && waiting[0].atMs <= endMs) {
        const { atMs, action } = waiting.shift()!
        nowMs = atMs
        action()
      }
      nowMs = endMs
    },
  }
}
