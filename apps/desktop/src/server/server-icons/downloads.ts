import { setTimeout as delay } from 'node:timers/promises'

const DOWNLOAD_START_GAP_MS = 350
/** A pause may end earlier than it was to. */
const LONGEST_SLEEP_MS = 500

/** Servers ban whoever asks for much at once: icons come one by one, and not before what is more important. */
export function createDownloads(signal: AbortSignal) {
  let latest: Promise<unknown> = Promise.resolve()
  let lastStartAt = -Infinity
  let pausedUntil = 0

  async function waitForStart() {
    const restMs = () => Math.max(lastStartAt + DOWNLOAD_START_GAP_MS, pausedUntil) - performance.now()
    while (restMs() > 0) await delay(Math.min(restMs(), LONGEST_SLEEP_MS), undefined, { signal })
    signal.throwIfAborted()
    lastStartAt = performance.now()
  }

  return {
    add<Result>(download: () => Promise<Result>): Promise<Result> {
      const turn = latest.then(waitForStart).then(download)
      latest = turn.catch(() => {})
      return turn
    },
    /** Never shortens a pause. */
    pauseFor(ms: number) {
      pausedUntil = Math.max(pausedUntil, performance.now() + ms)
    },
    endPauseIn(ms: number) {
      pausedUntil = performance.now() + ms
    },
  }
}
