/** At most one timer for each client: a new one takes the place of the last. */
export function createClientTimers() {
  const timers = new Map<number, NodeJS.Timeout>()

  function stop(clientId: number): void {
    clearTimeout(timers.get(clientId))
    timers.delete(clientId)
  }

  return {
    start(clientId: number, delayMs: number, run: () => void) {
      stop(clientId)
      const timer = setTimeout(() => {
        timers.delete(clientId)
        run()
      }, delayMs)
      timers.set(clientId, timer.unref())
    },
    stop,
    stopAll: () => [...timers.keys()].forEach(stop),
    isRunning: (clientId: number) => timers.has(clientId),
    count: () => timers.size,
  }
}
