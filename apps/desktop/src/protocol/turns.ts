import { arePagesBehind } from '../windows/broadcast.ts'

const LONGEST_TURN_MS = 5
const LOOK_AGAIN_AFTER_MS = 10

/** Work that can stop at each of its steps. */
export type Work = Generator<void, void>

export function* oneStep(step: () => void): Work {
  yield step()
}

/**
 * Does one work after the other. What takes long goes on when everybody else has had their turn, and the pages keep up
 * with what they are told: else that would fill the memory, and each click would wait for all of it.
 */
export function createTurns() {
  const waiting = new Map<Work, () => void>()
  let nextTurn: Disposable | undefined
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
      nextTurn = waiting.size > 0 || arePagesBehind() ? setImmediate(goOn) : undefined
    }
  }

  function goOn() {
    if (arePagesBehind()) nextTurn = setTimeout(goOn, LOOK_AGAIN_AFTER_MS)
    else takeTurn()
  }

  return {
    /** Begins at once when there is nothing else to do. `done` is called before the next work begins. */
    add(work: Work, done = () => {}) {
      waiting.set(work, done)
      if (!isAtWork && !nextTurn) takeTurn()
    },
    stop() {
      nextTurn?.[Symbol.dispose]()
      nextTurn = undefined
      waiting.clear()
    },
  }
}
