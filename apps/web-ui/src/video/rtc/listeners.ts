/** Those who want to hear of something. One who fails keeps nobody else from hearing it. */
export function createListeners<Heard extends unknown[]>() {
  const listeners = new Set<(...heard: Heard) => void>()
  return {
    add(listener: (...heard: Heard) => void): () => void {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    tell(...heard: Heard): void {
      for (const listener of [...listeners]) {
        try {
          listener(...heard)
        } catch (error) {
          console.error('[rtc]', error)
        }
      }
    },
  }
}
