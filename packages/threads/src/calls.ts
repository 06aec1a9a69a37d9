import { callThrough } from './call-through.ts'

export type Call = { name: string; values: unknown[]; question?: number }
export type Answer = { answered: number; value?: unknown; error?: unknown }

type Asked<Listener> = {
  [Name in keyof Listener as Listener[Name] extends (...values: never[]) => Promise<unknown>
    ? Name
    : never]: Listener[Name]
}

/** Whoever listens at the other end of a port or a pipe. */
export type FarEnd<Listener> = {
  /** Calls a method and goes on. */
  tell: Omit<Listener, keyof Asked<Listener>>
  /** Calls a method that returns a promise, and waits for it. Fails as it does, or when the other end has gone. */
  ask: Asked<Listener>
}

/** Calls in both directions, whatever carries them. `listener` does what the other end calls. */
export function createCalls<Listener>(post: (message: Call | Answer) => void, listener: object) {
  const waiting = new Map<number, PromiseWithResolvers<unknown>>()
  let questions = 0
  let hasGone = false

  async function ask(name: string, values: unknown[]): Promise<unknown> {
    if (hasGone) throw new Error(GONE)
    const question = ++questions
    post({ name, values, question })
    const answer = Promise.withResolvers<unknown>()
    waiting.set(question, answer)
    return answer.promise
  }

  function hearAnswer({ answered, value, error }: Answer): void {
    const answer = waiting.get(answered)
    waiting.delete(answered)
    if (error === undefined) answer?.resolve(value)
    else answer?.reject(error)
  }

  function hearCall({ name, values, question }: Call): void {
    const run = () => (listener as Record<string, (...values: unknown[]) => unknown>)[name]!(...values)
    if (question === undefined) run()
    else
      Promise.try(run)
        .then((value) => post({ answered: question, value }))
        .catch((error) => post({ answered: question, error }))
  }

  const farEnd = {
    tell: callThrough((name, values) => post({ name, values })),
    ask: callThrough(ask),
  } as FarEnd<Listener>
  return {
    farEnd,
    hear: (message: Call | Answer) => ('answered' in message ? hearAnswer(message) : hearCall(message)),
    /** Nobody waits any longer. */
    end(): void {
      hasGone = true
      for (const answer of waiting.values()) answer.reject(new Error(GONE))
      waiting.clear()
    },
  }
}

const GONE = 'The other end has ended.'
