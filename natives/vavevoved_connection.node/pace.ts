import type { Socket } from 'node:net'

const MOST_AT_ONCE = 64 * 1024 * 1024
const PER_MS = 4 * 1024
const MOST_WITHOUT_REST = 128 * 1024

/**
 * A server may tell a lot at once, as when people join, but not without end: then it has to wait. And what it tells at
 * once is read with rests, in which everybody else has their turn. A rest lasts for as long as the reader is behind.
 * Returns what to call for all that is read, with its price in bytes.
 */
export function paceSocket(socket: Socket, isBehind = () => false): (price: number) => void {
  let left = MOST_AT_ONCE
  let countedAt = performance.now()
  let sinceRest = 0
  let rest: NodeJS.Timeout | undefined
  socket.once('close', () => clearTimeout(rest))

  function goOn(): void {
    if (isBehind()) rest = setTimeout(goOn, 1)
    else socket.resume()
  }

  return (price) => {
    const now = performance.now()
    left = Math.min(MOST_AT_ONCE, left + (now - countedAt) * PER_MS) - price
    countedAt = now
    sinceRest += price
    if (sinceRest < MOST_WITHOUT_REST || socket.isPaused()) return
    sinceRest = 0
    socket.pause()
    rest = setTimeout(goOn, Math.max(1, -left / PER_MS))
  }
}
