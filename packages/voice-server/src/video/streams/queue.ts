/** The shortest way is forgotten after one to two of these: clocks drift, and roads change. */
const WAY_KNOWN_MS = 10_000
/** By so much everything waits longer: from one time to the next, or in several. A key frame alone is no reason. */
const GROWN_MS = { atOnce: 150, steadily: 80 }
const STEADY_MS = 5

/** How long packets wait before the narrowest place of their way. */
export function createQueue() {
  let shortestWays = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY]
  let waysSince = 0
  let last = 0
  let shortest = Number.POSITIVE_INFINITY
  let before = 0
  let grownMs = 0

  return {
    /** `way` is how long it took, between two clocks that have nothing in common. */
    came(way: number): void {
      shortestWays[0] = Math.min(shortestWays[0]!, way)
      last = way - Math.min(shortestWays[0]!, shortestWays[1]!)
      shortest = Math.min(shortest, last)
    },
    restart(): void {
      shortest = Number.POSITIVE_INFINITY
      before = Number.POSITIVE_INFINITY
      grownMs = 0
    },
    /** Of what has come since the last time. One packet that didn't wait shows that there is no queue. */
    judge(now: number) {
      if (now - waysSince > WAY_KNOWN_MS) {
        shortestWays = [Number.POSITIVE_INFINITY, shortestWays[0]!]
        waysSince = now
      }
      if (shortest === Number.POSITIVE_INFINITY) return { ms: last, isGrowing: false }
      const isSteady = grownMs > 0
      const more = shortest - before
      grownMs = more > STEADY_MS ? grownMs + more : 0
      before = shortest
      shortest = Number.POSITIVE_INFINITY
      return { ms: last, isGrowing: grownMs > (isSteady ? GROWN_MS.steadily : GROWN_MS.atOnce) }
    },
  }
}
