/** How fast packets arrive, by the clock of the page that gets them, in bytes a second. */
export function createSpeed() {
  let bytes = 0
  let firstMs = 0
  let lastMs = 0

  return {
    restart(): void {
      bytes = 0
      firstMs = 0
    },
    came(atMs: number, size: number): void {
      // The first one only tells when the others began to come.
      if (firstMs === 0) firstMs = atMs
      else bytes += size
      lastMs = atMs
    },
    value: () => (bytes / Math.max(1, lastMs - firstMs)) * 1000,
  }
}
