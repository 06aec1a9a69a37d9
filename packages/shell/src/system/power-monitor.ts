const LOOK_EVERY_MS = 5000
const SHORTEST_SLEEP_MS = 10_000

type Look = { timeMs: number; workedMs: number }

const listeners = new Set<() => void>()
let timer: NodeJS.Timeout | undefined

/** Tells by 'resume' that the computer has woken up. It looks only while somebody listens. */
export const powerMonitor = {
  on(_event: 'resume', listener: () => void): void {
    listeners.add(listener)
    timer ??= startLooking()
  },

  off(_event: 'resume', listener: () => void): void {
    listeners.delete(listener)
    if (listeners.size > 0) return
    clearInterval(timer)
    timer = undefined
  },
}

function startLooking(): NodeJS.Timeout {
  let last = look()
  const timer = setInterval(() => {
    const now = look()
    const slept = sleptBetween(last, now)
    last = now
    if (slept) for (const listener of [...listeners]) listener()
  }, LOOK_EVERY_MS)
  return timer.unref()
}

/** No system says it to a plain process, but a timer that comes much too late does. */
export function sleptBetween(last: Look, now: Look): boolean {
  const lateMs = now.timeMs - last.timeMs - LOOK_EVERY_MS
  // A busy program is late as well, but has worked all the time.
  return lateMs >= SHORTEST_SLEEP_MS && now.workedMs - last.workedMs < lateMs / 2
}

function look(): Look {
  const { user, system } = process.cpuUsage()
  return { timeMs: Date.now(), workedMs: (user + system) / 1000 }
}
