import { MessagePort, type Worker } from 'node:worker_threads'
import { type Answer, type Call, createCalls, type FarEnd } from './calls.ts'

export type { FarEnd } from './calls.ts'

type Method = (...values: never[]) => unknown
type Methods<Listener> = { [Name in keyof Listener]: Method }

/**
 * Connects two threads: what one end calls, the listener at the other one does, in the order of the calls. Values are
 * copied, but for ports, which move over. Calls leave at once, unless `send` is put off: what has been called until then
 * goes in one message, and hundreds of small ones would be most of the work.
 */
export function connectPort<Listener extends Methods<Listener>>(
  port: MessagePort | Worker,
  listener: object = {},
  putOff = (send: () => void) => send(),
): FarEnd<Listener> {
  const calls = createCalls<Listener>(post, listener)
  let unsent: (Call | Answer)[] = []

  function post(message: Call | Answer): void {
    if (unsent.push(message) === 1) putOff(send)
  }

  function send(): void {
    const messages = unsent
    unsent = []
    const values = messages.flatMap((message) => ('values' in message ? message.values : []))
    port.postMessage(
      messages,
      values.filter((value) => value instanceof MessagePort),
    )
  }

  port.on('message', (messages: (Call | Answer)[]) => {
    for (const message of messages) {
      try {
        calls.hear(message)
      } catch (error) {
        // The rest is still to be heard.
        setImmediate(() => {
          throw error
        })
      }
    }
  })
  // A port closes, a thread exits.
  port.on('close', calls.end)
  port.on('exit', calls.end)
  return calls.farEnd
}
