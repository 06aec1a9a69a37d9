/** How long the thread may wait for sound. A message for it waits as long. */
const LONGEST_WAIT_MS = 10
/** While none is expected. For as long, nobody notices what is unplugged. */
export const REST_MS = 250
const BRIEF_REST_MS = 10

/** Waits for sound at most that long, and answers whether any is expected. */
export type Turn = (waitMs: number) => boolean

const turns = new Set<Turn>()
let isRunning = false
let restMs = REST_MS
let rest: NodeJS.Timeout | undefined

/**
 * Sound libraries want a thread that waits for them. Theirs has messages to read as well, so they get it in short turns,
 * one after another.
 */
export function takeTurns(turn: Turn): () => void {
  turns.add(turn)
  if (!isRunning) setImmediate(takeEach)
  isRunning = true
  endRest()
  return () => void turns.delete(turn)
}

/** For whoever has to notice it at once. */
export function restBriefly(): void {
  restMs = BRIEF_REST_MS
  endRest()
}

/** Call it when something is to be sent, or sound is expected again. */
export function endRest(): void {
  if (!rest) return
  clearTimeout(rest)
  rest = undefined
  setImmediate(takeEach)
}

function takeEach(): void {
  rest = undefined
  isRunning = turns.size > 0
  if (!isRunning) return
  let isAtRest = false
  try {
    let isSoundExpected = false
    for (const turn of turns) isSoundExpected = turn(LONGEST_WAIT_MS / turns.size) || isSoundExpected
    isAtRest = !isSoundExpected
  } finally {
    // Whatever was wrong with one block, the next ones come.
    // The last one may have ended in its turn. A rest would keep the whole thread from ending, too.
    if (isAtRest && turns.size > 0) rest = setTimeout(takeEach, restMs)
    else setImmediate(takeEach)
  }
}
