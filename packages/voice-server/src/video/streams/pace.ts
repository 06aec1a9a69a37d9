const SOONEST_MS = 5
const HALVED_AFTER_MS = 5000
/** No more is kept of a stream, so what waits longer would go out empty. */
const MOST_WAITING = 4096

type Queue = {
  waiting: { bytes: number; send(): void }[]
  waitingBytes: number
  /** Of late, in bytes. */
  sent: number
}

/**
 * Lets pictures out one after the other, no faster than the line carries them: so whatever else has to go there never
 * waits behind them. The place in the page that has got least of late comes first: one with a large picture now and then
 * gets it at once, and one that is flooded keeps nothing from the others.
 */
export function createPace(bytesPerSecond: () => number) {
  /** By the SSRC of their place. */
  const queues = new Map<number, Queue>()
  let waitingBytes = 0
  let freeAt = 0
  let halvedAt = 0
  let timer: NodeJS.Timeout | undefined

  function letOut(): void {
    timer = undefined
    while (waitingBytes > 0 && freeAt <= performance.now()) {
      const queue = nextQueue()
      const { bytes, send } = queue.waiting.shift()!
      queue.waitingBytes -= bytes
      waitingBytes -= bytes
      queue.sent += bytes
      send()
    }
    if (waitingBytes > 0) timer = setTimeout(letOut, Math.max(SOONEST_MS, freeAt - performance.now()))
  }

  function nextQueue(): Queue {
    const waiting = [...queues.values()].filter((queue) => queue.waitingBytes > 0)
    return waiting.reduce((least, queue) => (queue.sent < least.sent ? queue : least))
  }

  function queueOf(ssrc: number, now: number): Queue {
    if (now - halvedAt > HALVED_AFTER_MS) {
      halvedAt = now
      for (const queue of queues.values()) queue.sent /= 2
    }
    const queue = queues.get(ssrc) ?? { waiting: [], waitingBytes: 0, sent: 0 }
    queues.set(ssrc, queue)
    return queue
  }

  return {
    /** Has it sent when its turn comes, which may be at once. */
    pass(ssrc: number, bytes: number, now: number, send: () => void): void {
      const queue = queueOf(ssrc, now)
      if (waitingBytes === 0 && freeAt <= now) {
        queue.sent += bytes
        send()
        return
      }
      if (queue.waiting.length >= MOST_WAITING) return
      queue.waiting.push({ bytes, send })
      queue.waitingBytes += bytes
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
    /** How long one would wait that comes now, behind all others or only behind those of its own place. */
    waitMs(now: number, ssrc?: number): number {
      const bytes = ssrc === undefined ? waitingBytes : (queues.get(ssrc)?.waitingBytes ?? 0)
      return Math.max(0, freeAt - now) + (bytes / bytesPerSecond()) * 1000
    },
    end(): void {
      clearTimeout(timer)
      queues.clear()
      waitingBytes = 0
    },
  }
}
