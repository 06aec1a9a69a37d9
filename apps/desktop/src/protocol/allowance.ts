/** Answers whether there is room for one more: for so many at once, and later for so many a second. */
export function createAllowance(atOnce: number, perSecond: number): () => boolean {
  let left = atOnce
  let countedAt = Date.now()
  return () => {
    const now = Date.now()
    left = Math.min(atOnce, left + ((now - countedAt) / 1_000) * perSecond)
    countedAt = now
    if (left < 1) return false
    left -= 1
    return true
  }
}
