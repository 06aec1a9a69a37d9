import { MessagePort, type Worker } from 'node:worker_threads'
import { callThrough } from './call-through.ts'

type Call = [number: number, name: string, ...values: unknown[]]

/**
 * Connects the methods of numbered listeners in two threads. There is one port for all, so that everything is heard in
 * its order. Answers what calls the listener of a number at the other end: at once, unless `send` is put off. What has
 * been called until then is heard in one go.
 */
export function connectNumberedPort(
  port: MessagePort | Worker,
  listeners: Map<number, object>,
  putOff = (send: () => void) => send(),
): <Listener>(number: number) => Listener {
  let unsent: Call[] = []

  function send(): void {
    const calls = unsent
    unsent = []
    const ports = calls.flat().filter((value) => value instanceof MessagePort)
    port.postMessage(calls, ports)
  }

  port.on('message', (calls: Call[]) => {
    for (const [number, name, ...values] of calls) {
      const listener = listeners.get(number) as Record<string, (...values: unknown[]) => void> | undefined
      try {
        listener?.[name]?.(...values)
      } catch (error) {
        // The rest is still to be heard.
        setImmediate(() => {
          throw error
        })
      }
    }
  })

  return (number) =>
    callThrough((name, values) => {
      if (unsent.push([number, name, ...values]) === 1) putOff(send)
    })
}
