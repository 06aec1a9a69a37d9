import { oneAtATime } from '../devices/one-at-a-time.ts'

/**
 * Devices are changed one at a time, and each may take seconds to fail. What people choose goes first: it ends the check
 * that runs. Of checks, only one waits: it sees all that has changed until then.
 */
export function createDeviceTurns(check: (signal: AbortSignal) => Promise<void>) {
  const inTurn = oneAtATime()
  let checking: AbortController | null = null
  let choices = 0
  let isCheckWaiting = false

  async function runCheck(): Promise<void> {
    isCheckWaiting = false
    // The next one comes after them.
    if (choices > 0) return
    checking = new AbortController()
    const { signal } = checking
    const ended = new Promise<void>((resolve) => signal.addEventListener('abort', () => resolve()))
    await Promise.race([check(signal), ended])
    checking = null
  }

  return {
    checkSoon(): void {
      if (isCheckWaiting) return
      isCheckWaiting = true
      void inTurn(runCheck)
    },
    async choose<Result>(work: () => Promise<Result>): Promise<Result> {
      choices += 1
      checking?.abort()
      try {
        return await inTurn(work)
      } finally {
        choices -= 1
      }
    },
  }
}
