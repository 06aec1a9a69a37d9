const SOONEST_MS = 5
/** No more is kept of a stream, so what waits longer would go out empty. */
const MOST_WAITING = 4096

type Queue = {
  waiting: { bytes: number; send(): void }[]
  waitingBytes: number
  /** In bytes a second. */
  agreed: number
  /** In seconds of what was agreed. */
  sent: number
}

/**
 * Lets pictures out one after the other, no faster than the line carries them: so whatever else has to go there never
 * waits behind them. Where much waits, each place in the page gets its part by what was `agreed` for it, so whoever sends
 * too much takes nothing from the others.
 */
export function createPace(bytesPerSecond: () => number, agreed: ReadonlyMap<number, number>) {
  /** By the SSRC of their place. */
  const queues = new Map<number, Queue>()
  let waitingBytes = 0
  /** What the place had sent whose turn it was last. */
  let level = 0
  let freeAt = 0
  let timer: NodeJS.Timeout | undefined

  function letOut(): void {
    timer = undefined
    while (waitingBytes > 0 && freeAt <= performance.now()) {
      const queue = nextQueue()
      const { bytes, send } = queue.waiting.shift()!
      queue.waitingBytes -= bytes
      waitingBytes -= bytes
      level = queue.sent
      queue.sent += bytes / queue.agreed
      send()
    }
    if (waitingBytes > 0) timer = setTimeout(letOut, Math.max(SOONEST_MS, freeAt - performance.now()))
  }

  function nextQueue(): Queue {
    let next: Queue | undefined
    for (const queue of queues.values()) {
      if (queue.waitingBytes > 0 && !(next && next.sent <= queue.sent)) next = queue
    }
    return next!
  }

  function queueOf(ssrc: number): Queue {
    const queue = queues.get(ssrc) ?? { waiting: [], waitingBytes: 0, agreed: 1, sent: 0 }
    queues.set(ssrc, queue)
    // Of what is no longer shown, something can still wait.
    queue.agreed = agreed.get(ssrc) ?? queue.agreed
    // Whoever had nothing to send gets no more for it later.
    if (queue.waitingBytes === 0) queue.sent = Math.max(queue.sent, level)
    return queue
  }

  /** What goes out before something that comes now: of the others only until they have had as much. */
  function bytesBefore(ssrc: number): number {
    const own = queueOf(ssrc)
    const until = own.sent + own.waitingBytes / own.agreed
    let bytes = 0
    for (const queue of queues.values()) {
      bytes += Math.min(queue.waitingBytes, Math.max(0, until - queue.sent) * queue.agreed)
    }
    return bytes
  }

  return {
    /** Has it sent when its turn comes, which may be at once. */
    pass(ssrc: number, bytes: number, now: number, send: () => void): void {
      const queue = queueOf(ssrc)
      if (queue.waiting.length >= MOST_WAITING) return
      const isFree = waitingBytes === 0 && freeAt <= now
      queue.waiting.push({ bytes, send })
      queue.waitingBytes += bytes
      waitingBytes += bytes
      if (isFree) letOut()
      else timer ??= setTimeout(letOut, SOONEST_MS)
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
    /** How long one would wait that comes now, behind all others or when its place has its turn. */
    waitMs(now: number, ssrc?: number): number {
      const bytes = ssrc === undefined ? waitingBytes : bytesBefore(ssrc)
      return Math.max(0, freeAt - now) + (bytes / bytesPerSecond()) * 1000
    },
    end(): void {
      clearTimeout(timer)
      queues.clear()
      waitingBytes = 0
    },
  }
}
