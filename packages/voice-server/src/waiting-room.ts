import type { Socket } from 'node:net'
import { addressOf, networkOf } from './world/addresses.ts'

const MOST_WAITING = 500
const MOST_FROM_ONE_ADDRESS = 100
const MS_FOR_EACH = 3

/**
 * Connections that have not shown yet that they belong here. There is always room for one more: it takes the place
 * of the one that has waited longest, and a crowd from one address pushes out its own first.
 */
export function createWaitingRoom() {
  const waiting = new Map<string, { socket: Socket; network: string }>()
  const newcomers: { socket: Socket; begin: () => void }[] = []
  let nextTurn: NodeJS.Timeout | undefined

  return {
    /** Encryption costs the most, so it begins with one newcomer after the other, and voice comes in between. */
    enter(socket: Socket, begin: () => void): void {
      const name = nameOf(socket)
      const network = networkOf(addressOf(socket))
      const neighbours = [...waiting].filter(([, other]) => other.network === network)
      if (neighbours.length >= MOST_FROM_ONE_ADDRESS) turnOut(neighbours[0]![0])
      else if (waiting.size >= MOST_WAITING) turnOut(waiting.keys().next().value!)
      waiting.set(name, { socket, network })
      socket.once('close', () => {
        if (waiting.get(name)?.socket === socket) waiting.delete(name)
      })
      newcomers.push({ socket, begin })
      if (!nextTurn) beginWithNext()
    },

    /** Its encrypted form may leave in the place of the socket that has entered. */
    leave: (socket: Socket) => void waiting.delete(nameOf(socket)),
  }

  function turnOut(name: string): void {
    waiting.get(name)!.socket.destroy()
    waiting.delete(name)
  }

  function beginWithNext(): void {
    nextTurn = undefined
    let next = newcomers.shift()
    while (next?.socket.destroyed) next = newcomers.shift()
    if (!next) return
    nextTurn = setTimeout(beginWithNext, MS_FOR_EACH)
    next.begin()
  }
}

function nameOf({ remoteAddress, remotePort }: Socket): string {
  return `${remoteAddress} ${remotePort}`
}
