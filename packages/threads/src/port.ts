import { MessagePort, type Worker } from 'node:worker_threads'
import { callThrough } from './call-through.ts'

type Method = (...values: never[]) => unknown
type Methods<Listener> = { [Name in keyof Listener]: Method }
type Asked<Listener> = {
  [Name in keyof Listener as Listener[Name] extends (...values: never[]) => Promise<unknown>
    ? Name
    : never]: Listener[Name]
}

/** Whoever listens at the other end of a port. */
export type FarEnd<Listener> = {
  /** Calls a method and goes on. */
  tell: Omit<Listener, keyof Asked<Listener>>
  /** Calls a method that returns a promise, and waits for it. Fails as it does, or when the other end has gone. */
  ask: Asked<Listener>
}

type Call = { name: string; values: unknown[]; question?: number }
type Answer = { answered: number; value?: unknown; error?: unknown }

/**
 * Connects two threads: what one end calls, the listener at the other one does, in the order of the calls. Values are
 * copied, but for ports, which move over.
 */
export function connectPort<Listener extends Methods<Listener>>(
  port: MessagePort | Worker,
  listener: object = {},
): FarEnd<Listener> {
  const waiting = new Map<number, PromiseWithResolvers<unknown>>()
  let questions = 0
  let hasGone = false

  function send(call: Call): void {
    const ports = call.values.filter((value) => value instanceof MessagePort)
    port.postMessage(call, ports)
  }

  async function ask(name: string, values: unknown[]): Promise<unknown> {
    if (hasGone) throw new Error(GONE)
    const question = ++questions
    const answer = Promise.withResolvers<unknown>()
    waiting.set(question, answer)
    send({ name, values, question })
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
    else {
      const answer = (outcome: Omit<Answer, 'answered'>) =>
        port.postMessage({ answered: question, ...outcome })
      Promise.try(run).then(
        (value) => answer({ value }),
        (error) => answer({ error }),
      )
    }
  }

  function endWaits(): void {
    hasGone = true
    for (const answer of waiting.values()) answer.reject(new Error(GONE))
    waiting.clear()
  }

  port.on('message', (message: Call | Answer) =>
    'answered' in message ? hearAnswer(message) : hearCall(message),
  )
  // A port closes, a thread exits.
  port.on('close', endWaits)
  port.on('exit', endWaits)
  return { tell: callThrough((name, values) => send({ name, values })), ask: callThrough(ask) }
}

const GONE = 'The other thread has ended.'
