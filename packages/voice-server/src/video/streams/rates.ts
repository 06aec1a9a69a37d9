import { ALL_LAYERS } from './layers.ts'

const HALVED_AFTER_MS = 500

/** How much there is of each layer, whether it is sent or not. Sound counts for all of them. */
export function createRates() {
  const bytes = new Float64Array(ALL_LAYERS + 2)
  let since = 0

  return {
    count(layer: number, size: number, now: number): void {
      if (now - since > 2 * HALVED_AFTER_MS) {
        // After a silence nothing of before counts.
        const isLong = now - since > 4 * HALVED_AFTER_MS
        for (let place = 0; place < bytes.length; place += 1) bytes[place] = isLong ? 0 : bytes[place]! / 2
        since = isLong ? now : now - HALVED_AFTER_MS
      }
      bytes[layer + 1]! += size
    },
    /** In bytes a second. */
    upTo(layer: number, now: number): number {
      let sum = 0
      for (let place = 0; place <= layer + 1; place += 1) sum += bytes[place]!
      return (sum / Math.max(HALVED_AFTER_MS / 4, now - since)) * 1000
    },
  }
}
