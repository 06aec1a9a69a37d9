import { MessagePort, type Worker } from 'node:worker_threads'
import { type Answer, type Call, createCalls, type FarEnd } from './calls.ts'

export type { FarEnd } from './calls.ts'

type Method = (...values: never[]) => unknown
type Methods<Listener> = { [Name in keyof Listener]: Method }

/**
 * Connects two threads: what one end calls, the listener at the other one does, in the order of the calls. Values are
 * copied, but for ports, which move over.
 */
export function connectPort<Listener extends Methods<Listener>>(
  port: MessagePort | Worker,
  listener: object = {},
): FarEnd<Listener> {
  const calls = createCalls<Listener>(post, listener)

  function post(message: Call | Answer): void {
    const values = 'values' in message ? message.values : []
    port.postMessage(
      message,
      values.filter((value) => value instanceof MessagePort),
    )
  }

  port.on('message', calls.hear)
  // A port closes, a thread exits.
  port.on('close', calls.end)
  port.on('exit', calls.end)
  return calls.farEnd
}
