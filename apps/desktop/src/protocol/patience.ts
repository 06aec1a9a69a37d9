import { setTimeout as delay } from 'node:timers/promises'
import { createBudgets } from '@brondal/shared/budget.ts'
import { commandErrorId } from './errors.ts'

const FLOODING = 524
const AGAIN_AFTER_MS = 1_000
/** So many times as long wait those of which there are many: that leaves room for what people do meanwhile. */
const MANY_WAIT = 5
/** What the server does not answer holds up the next one no longer. */
const MOST_HELD_UP_MS = 2_000

export type Patience = ReturnType<typeof createPatience>

/**
 * One click can ask for a hundred things. Servers refuse whoever asks for so much, and ban whoever goes on. So of the
 * commands with one name, each waits for the answer to the one before, and what is refused for a flood alone goes again.
 * Questions need no order: they wait only after such a refusal.
 */
export function createPatience(signal: AbortSignal) {
  /** By its name, the end of the last one. */
  const lastOf = new Map<string, Promise<void>>()
  /** What people do one by one, a little faster. */
  const fewOf = createBudgets(5, 0.5)
  const pause = (ms: number) => delay(ms, undefined, { signal }).catch(() => {})

  /** What is still refused after `patienceMs` fails with that. */
  return async function ask<Answer>(
    name: string,
    { patienceMs, isQuestion = false }: { patienceMs: number; isQuestion?: boolean },
    send: () => Promise<Answer>,
  ): Promise<Answer> {
    // Whoever closes a picture that still waits to open is rid of it.
    const kind = name.replace(/join$|leave$/, '')
    const firstWaitMs = AGAIN_AFTER_MS * (fewOf(kind).spend() ? 1 : MANY_WAIT)
    // On a slow line, people who click fast would see each answer later than the one before.
    if (isQuestion && !lastOf.has(kind)) {
      try {
        return await send()
      } catch (error) {
        if (commandErrorId(error) !== FLOODING) throw error
      }
      if (!lastOf.has(kind)) lastOf.set(kind, pause(firstWaitMs))
    }
    const before = lastOf.get(kind)
    const turn = Promise.withResolvers<void>()
    lastOf.set(kind, turn.promise)
    try {
      // Without one, it goes at once: people write a last line and leave.
      if (before) await before
      const until = performance.now() + patienceMs
      for (let waitMs = firstWaitMs; ; waitMs *= 2) {
        signal.throwIfAborted()
        const heldUp = setTimeout(turn.resolve, MOST_HELD_UP_MS)
        try {
          return await send()
        } catch (error) {
          if (commandErrorId(error) !== FLOODING || performance.now() > until) throw error
        } finally {
          clearTimeout(heldUp)
        }
        await pause(waitMs)
      }
    } finally {
      turn.resolve()
      if (lastOf.get(kind) === turn.promise) lastOf.delete(kind)
    }
  }
}
