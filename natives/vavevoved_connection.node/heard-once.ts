import { createLateness } from '@brondal/voice-link/datagrams/lateness.ts'

/** A server can invent people. */
const MOST_PEOPLE = 1000
/** What is older does not come any more. */
const LATE_FRAMES = 50
/** What somebody said just before leaving may still come once more. */
const FORGOTTEN_AFTER_MS = 1000

type Speaker = { latenessOf: ReturnType<typeof createLateness>; last: number | undefined; leftAt: number }

/** Frames come by two roads, and several times. */
export function createHeardOnce(now = () => performance.now()) {
  const speakers = new Map<number, Speaker>()

  function meet(clientId: number): Speaker {
    if (speakers.size === MOST_PEOPLE) speakers.delete(speakers.keys().next().value!)
    const speaker = { latenessOf: createLateness(), last: undefined, leftAt: Infinity }
    speakers.set(clientId, speaker)
    return speaker
  }

  function find(clientId: number): Speaker {
    const speaker = speakers.get(clientId)
    return speaker && now() - speaker.leftAt < FORGOTTEN_AFTER_MS ? speaker : meet(clientId)
  }

  return {
    /** Nothing for a frame that has come before, or so late that nobody wants to hear it. */
    orderOf({ clientId, count }: { clientId: number; count: number }): 'next' | 'late' | undefined {
      const speaker = find(clientId)
      if (speaker.latenessOf(count, now()) === undefined) return undefined
      if (speaker.last !== undefined && ((speaker.last - count) & 0xffff) < LATE_FRAMES) return 'late'
      speaker.last = count
      return 'next'
    },
    /** Whoever has the id later is somebody else. */
    left(clientId: number): void {
      const speaker = speakers.get(clientId)
      if (speaker) speaker.leftAt = Math.min(speaker.leftAt, now())
    },
  }
}
