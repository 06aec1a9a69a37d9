import { setImmediate as nextRound } from 'node:timers/promises'

const MOST_WAITING = 1000
const MOST_WAITING_CHARACTERS = 1024 * 1024
const LONGEST_TURN_MS = 1

/** Answers one line after the other, so that the answers keep the order of the questions. */
export function createCommandQueue(
  answer: (line: string) => Promise<void>,
  hasRoom: (line: string) => Promise<void>,
  turn: () => Promise<void>,
) {
  const waiting: string[] = []
  let waitingCharacters = 0
  let working: Promise<void> | undefined

  return {
    /** Returns false if more waits than an honest client would send. */
    add(line: string): boolean {
      waiting.push(line)
      waitingCharacters += line.length
      if (waiting.length > MOST_WAITING || waitingCharacters > MOST_WAITING_CHARACTERS) return false
      working ??= work().finally(() => {
        working = undefined
      })
      return true
    },
    /** Resolves once all that has come is answered. People write a last line and close the window. */
    finish: async (): Promise<void> => working,
  }

  async function work(): Promise<void> {
    let turnBeganAt = Number.NEGATIVE_INFINITY
    while (waiting.length > 0) {
      // However much somebody asks for, everybody's voice comes in between.
      if (performance.now() - turnBeganAt > LONGEST_TURN_MS) {
        await turn()
        turnBeganAt = performance.now()
      }
      const line = waiting.shift()!
      waitingCharacters -= line.length
      await hasRoom(line)
      await answer(line)
    }
  }
}

export type Turns = ReturnType<typeof createTurns>

/** Those of one crowd work one after the other, and all others come in between: a crowd holds up only itself. */
export function createTurns() {
  const last = new Map<string, Promise<void>>()
  return async (crowd: string): Promise<void> => {
    const mine = (last.get(crowd) ?? Promise.resolve()).then(() => nextRound())
    last.set(crowd, mine)
    await mine
    if (last.get(crowd) === mine) last.delete(crowd)
  }
}
