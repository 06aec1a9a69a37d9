import { type Address, callback, pa, release, TELLS } from './library.ts'

const ASK_EVERY_MS = 2000

/**
 * Asks a server when it tells of a change, and again and again to learn whether it still answers. `changes` are the
 * library's bits for them.
 */
export function askAgain(context: Address, changes: number, ask: () => void) {
  let haveChanged = true
  let isAnswered = true
  let askedAt = 0

  const hasChanged = callback(TELLS.change, () => {
    haveChanged = true
  })
  pa.context_set_subscribe_callback(context, hasChanged.at, null)
  release(pa.context_subscribe(context, changes, null, null))

  return {
    turn(nowMs: number): void {
      if (!isAnswered || (!haveChanged && nowMs - askedAt < ASK_EVERY_MS)) return
      haveChanged = false
      isAnswered = false
      askedAt = nowMs
      ask()
    },
    /** All that was asked for has come. */
    noteAnswer(): void {
      isAnswered = true
    },
    /** Since when the server owes an answer. */
    waitsSince: () => (isAnswered ? null : askedAt),
    close: hasChanged.free,
  }
}
