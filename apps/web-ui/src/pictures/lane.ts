/** A few large ones at once, as an ordinary page shows them, need no rest between them. */
const MOST_REST_OWED_MS = 30_000

/** Does one thing after the other, and owes a rest for each: so many times as long as that has taken. */
export function lane({ restsFor = 0 } = {}) {
  let isFree = Promise.resolve()
  let restedAt = 0
  return async <Result>(work: () => Promise<Result>): Promise<Result> => {
    const turn = isFree
    const { promise, resolve } = Promise.withResolvers<void>()
    isFree = promise
    await turn
    const begunAt = performance.now()
    try {
      return await work()
    } finally {
      const now = performance.now()
      restedAt = Math.max(restedAt, begunAt) + (1 + restsFor) * (now - begunAt)
      setTimeout(resolve, restedAt - now - MOST_REST_OWED_MS)
    }
  }
}
