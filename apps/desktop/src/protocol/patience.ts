import { setTimeout as delay } from 'node:timers/promises'
import { createBudgets } from '@brondal/shared/budget.ts'
import { commandErrorId } from './errors.ts'

const FLOODING = 524
/** No server takes so few for a flood. One by one, a slow line would show each later than the last. */
const MOST_AT_ONCE = 8
const AGAIN_AFTER_MS = 1_000
/** So many times as long wait those of which there are many: that leaves room for what people do meanwhile. */
const MANY_WAIT = 5
/** What the server does not answer holds up the next one no longer. */
const MOST_HELD_UP_MS = 2_000

/** A command that has no answer yet. It ends when those before it have ended, too. */
type Open = { kind: string; waitsForTurn: boolean; end: PromiseWithResolvers<void> }

export type Patience = ReturnType<typeof createPatience>

/**
 * One click can ask for a hundred things. Servers refuse whoever asks for so much, and ban whoever goes on. So of many
 * commands with one name, each waits for the answer to the one before, and what is refused for a flood alone goes again.
 * Meanwhile, nothing else overtakes its like either: whoever mutes and unmutes ends up heard. Questions need no order:
 * they wait only after such a refusal.
 */
export function createPatience(signal: AbortSignal) {
  const open = new Set<Open>()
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
    const ofKind = [...open].filter((other) => other.kind === kind)
    const before = ofKind.at(-1)?.end.promise
    const isOneOfMany = !isQuestion && ofKind.length >= MOST_AT_ONCE
    const waitsForTurn = isOneOfMany || (isQuestion ? ofKind : [...open]).some((other) => other.waitsForTurn)
    const own: Open = { kind, waitsForTurn, end: Promise.withResolvers() }
    open.add(own)
    let until = before ? Infinity : performance.now() + patienceMs
    try {
      for (let waitMs = firstWaitMs; ; waitMs *= 2) {
        // All others go at once: people write a last line and leave.
        if (before && own.waitsForTurn) {
          await before
          until = Math.min(until, performance.now() + patienceMs)
        }
        signal.throwIfAborted()
        const heldUp = setTimeout(own.end.resolve, MOST_HELD_UP_MS, before)
        try {
          return await send()
        } catch (error) {
          if (commandErrorId(error) !== FLOODING || performance.now() > until) throw error
        } finally {
          clearTimeout(heldUp)
        }
        own.waitsForTurn = true
        await pause(Math.min(waitMs, patienceMs))
      }
    } finally {
      own.end.resolve(before)
      open.delete(own)
    }
  }
}
