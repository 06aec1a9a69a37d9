const SHORTEST_CONTENT_MS = 500
const LONGEST_CONTENT_MS = 8000
const CALM_MS = 10_000

/** A key frame costs everybody who watches, so a page that loses its picture again and again gets one less often. */
export function createKeyFrameWish() {
  let isOpen = true
  let servedAt = Number.NEGATIVE_INFINITY
  let contentMs = 0

  return {
    make(): void {
      isOpen = true
    },
    isDue: (now: number) => isOpen && now - servedAt >= contentMs,
    serve(now: number): void {
      if (!isOpen) return
      isOpen = false
      const isSoon = now - servedAt < contentMs + CALM_MS
      contentMs = isSoon ? Math.min(LONGEST_CONTENT_MS, contentMs * 2) : SHORTEST_CONTENT_MS
      servedAt = now
    },
  }
}
