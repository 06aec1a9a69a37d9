import { createLosses } from './losses.ts'
import { createQueue } from './queue.ts'
import { createSpeed } from './speed.ts'

const WINDOW_MS = 200
const LEAST_PACKETS = 5
const SHORT_QUEUE_MS = 80
const LONG_QUEUE_MS = 150
const BREAKING_LOSS = 0.02
const TOO_MUCH_LOSS = 0.1
/** However narrow a line is, some of so many packets come within this time. */
const CUT = { packets: 10, ms: 300 }

export type Congestion = {
  /** How fast it still arrives, in bytes a second. */
  carried: number
  queueMs: number
  /** So much gets lost that pictures break. */
  isBroken: boolean
}

/**
 * Tells when a line has more to carry than it can: more and more waits on it, or much gets lost. Single losses, bursts, a
 * long way and a busy computer at its end are no reason.
 */
export function createCongestion() {
  const queue = createQueue()
  const losses = createLosses()
  const speed = createSpeed()
  let since = 0
  let packets = 0
  let hasQueue = false
  /** What got lost since the last packet that has come. */
  const gap = { packets: 0, from: 0 }
  let wasCut = false

  function beginWindow(now: number): void {
    since = now
    packets = 0
    speed.restart()
  }

  return {
    /** Both by a clock of their own. */
    came(sentAt: number, atMs: number, size: number): void {
      gap.packets = 0
      queue.came(atMs - sentAt)
      losses.came()
      packets += 1
      speed.came(atMs, size)
    },
    lost(sentAt: number): void {
      if (gap.packets === 0) gap.from = sentAt
      gap.packets += 1
      wasCut ||= gap.packets > CUT.packets && sentAt - gap.from > CUT.ms
      losses.lost()
      packets += 1
    },
    /** After a change, when nothing of before counts any more. */
    restart(now: number): void {
      beginWindow(now)
      queue.restart()
      losses.restart()
      gap.packets = 0
      wasCut = false
    },
    hasQueue: () => hasQueue,
    /** How much of what is sent gets lost, however little it is. */
    usualLoss: () => losses.usual,
    /** To be asked often. Undefined as long as nothing new is known, and 'cut' after nothing at all has come for a while. */
    judge(now: number): Congestion | 'well' | 'cut' | undefined {
      if (wasCut) return 'cut'
      if (now - since < WINDOW_MS || packets < LEAST_PACKETS) return
      const carried = speed.value()
      const { ms: queueMs, isGrowing } = queue.judge(now)
      hasQueue = queueMs > SHORT_QUEUE_MS
      const more = losses.judge()
      beginWindow(now)
      const isFull = isGrowing || (queueMs > LONG_QUEUE_MS && more > BREAKING_LOSS)
      if (!isFull && more < TOO_MUCH_LOSS) return 'well'
      return { carried, queueMs, isBroken: more > BREAKING_LOSS }
    },
  }
}
