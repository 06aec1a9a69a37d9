/** 60 frames a second. Below it come 30, 15 and a still picture. */
export const ALL_LAYERS = 2
export const STILL = -1

const FIRST_WAIT_MS = 5000
const LONGEST_WAIT_MS = 30_000
const HAS_FAILED_WITHIN_MS = 4000
const HOLDS_AFTER_MS = 10_000

/** How much of the pictures a line gets: less at once where it chokes, and more again when it has been well for a while. */
export function createSteps() {
  let layer = ALL_LAYERS
  let waitMs = FIRST_WAIT_MS
  let changedAt = 0
  let triedAt: number | undefined

  return {
    get layer() {
      return layer
    },
    down(to: number, now: number): void {
      if (triedAt !== undefined && now - triedAt < HAS_FAILED_WITHIN_MS) {
        waitMs = Math.min(LONGEST_WAIT_MS, waitMs * 2)
      }
      triedAt = undefined
      layer = to
      changedAt = now
    },
    well(now: number): void {
      if (triedAt !== undefined && now - triedAt > HOLDS_AFTER_MS) {
        waitMs = Math.max(FIRST_WAIT_MS, waitMs / 2)
        triedAt = undefined
      }
      if (layer === ALL_LAYERS || now - changedAt < waitMs) return
      layer += 1
      triedAt = now
      changedAt = now
    },
  }
}
