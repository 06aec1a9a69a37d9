import { createLosses } from './losses.ts'
import type { Report } from './report.ts'

const CALM_MS = 10_000
const MOST_BYTES_PER_SECOND = 64 * 1024
const BURST = 1.5

/** Which of the frames before go along with each new one: so many steps back, the oldest first. */
export type Steps = readonly number[]
const NONE: Steps = []
const USUAL: Steps = [2, 1]
/** Where several get lost at once, two in a row would often go together. */
const FOR_BURSTS: Steps = [3, 1]
/** Frames that go together get lost together. */
const FOR_SEVERAL: Steps = [3, 2, 1]

/** Chooses what is said again, by what reports tell of the losses. */
export function createRepeats(begunAt: number) {
  const losses = createLosses()
  let lostAt = -Infinity
  let room = MOST_BYTES_PER_SECOND
  let countedAt = begunAt

  return {
    losses,
    reported(report: Report, now: number): void {
      if (losses.follow(report) > 0) lostAt = now
    },
    steps(now: number, areSeveral: boolean): Steps {
      if (now - lostAt > CALM_MS) return NONE
      if (areSeveral) return FOR_SEVERAL
      return losses.together > BURST ? FOR_BURSTS : USUAL
    },
    /** Whether the line has room for so much, in a second in which others may speak, too. */
    haveRoom(bytes: number, now: number): boolean {
      const more = ((now - countedAt) / 1000) * MOST_BYTES_PER_SECOND
      room = Math.min(MOST_BYTES_PER_SECOND, room + more)
      countedAt = now
      if (bytes > room) return false
      room -= bytes
      return true
    },
  }
}
