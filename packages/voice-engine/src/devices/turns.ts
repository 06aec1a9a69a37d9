/** How long the thread may wait for sound. A message for it waits as long. */
const LONGEST_WAIT_MS = 10
const REST_MS = 20

/** Waits for sound at most that long, and answers whether any is expected. */
export type Turn = (waitMs: number) => boolean

const turns = new Set<Turn>()
let isRunning = false

/**
 * Sound libraries want a thread that waits for them. Theirs has messages to read as well, so they get it in short turns,
 * one after another.
 */
export function takeTurns(turn: Turn): () => void {
  turns.add(turn)
  if (!isRunning) setImmediate(takeEach)
  isRunning = true
  return () => void turns.delete(turn)
}

function takeEach(): void {
  isRunning = turns.size > 0
  if (!isRunning) return
  let isAtRest = false
  try {
    let isSoundExpected = false
    for (const turn of turns) isSoundExpected = turn(LONGEST_WAIT_MS / turns.size) || isSoundExpected
    isAtRest = !isSoundExpected
  } finally {
    // Whatever was wrong with one block, the next ones come.
    if (isAtRest) setTimeout(takeEach, REST_MS)
    else setImmediate(takeEach)
  }
}
