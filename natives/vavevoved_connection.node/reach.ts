import { lookup } from 'node:dns/promises'
import { connect, type Socket } from 'node:net'

const NEXT_AFTER_MS = 250

/**
 * Connects to whichever address of a host answers first. None is given up for the next one: on a slow line, the only
 * one that leads anywhere takes its time.
 */
export async function reach(host: string, port: number, signal: AbortSignal): Promise<Socket> {
  const found = await lookup(host, { all: true })
  signal.throwIfAborted()
  const reached = Promise.withResolvers<Socket>()
  const trying = new Set<Socket>()
  let next: NodeJS.Timeout | undefined
  let failure: Error | undefined

  function tryNext(): void {
    clearTimeout(next)
    const { address } = found.shift() ?? {}
    if (!address) {
      if (trying.size === 0) reached.reject(failure)
      return
    }
    next = setTimeout(tryNext, NEXT_AFTER_MS)
    const socket = connect(port, address)
    trying.add(socket)
    socket.once('connect', () => {
      trying.delete(socket)
      reached.resolve(socket)
    })
    socket.once('error', (error) => {
      trying.delete(socket)
      failure ??= error
      tryNext()
    })
  }

  function end(): void {
    clearTimeout(next)
    found.length = 0
    for (const socket of trying) socket.destroy()
  }

  signal.addEventListener('abort', () => reached.reject(signal.reason))
  tryNext()
  return reached.promise.finally(end)
}
