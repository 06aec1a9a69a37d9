const LONGEST_TURN_MS = 5

/** Work that can stop at each of its steps. */
export type Work = Generator<void, void>

export function* oneStep(step: () => void): Work {
  yield step()
}

/** Does one work after the other. What takes long goes on when everybody else has had their turn. */
export function createTurns() {
  const waiting = new Map<Work, () => void>()
  let nextTurn: NodeJS.Immediate | undefined
  let isAtWork = false

  function takeTurn() {
    const until = performance.now() + LONGEST_TURN_MS
    isAtWork = true
    try {
      for (const [work, done] of waiting) {
        // Whatever it does may have stopped everything.
        while (waiting.has(work)) {
          if (work.next().done) {
            waiting.delete(work)
            done()
          }
          if (performance.now() >= until) return
        }
      }
    } finally {
      isAtWork = false
      nextTurn = waiting.size > 0 ? setImmediate(takeTurn) : undefined
    }
  }

  return {
    /** Begins at once when there is nothing else to do. `done` is called before the next work begins. */
    add(work: Work, done = () => {}) {
      waiting.set(work, done)
      if (!isAtWork && !nextTurn) takeTurn()
    },
    stop() {
      clearImmediate(nextTurn)
      nextTurn = undefined
      waiting.clear()
    },
  }
}
