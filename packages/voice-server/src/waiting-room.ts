import type { Socket } from 'node:net'
import { addressOf } from '@brondal/serving/addresses.ts'
import { type Network, neighboursOf, networksOf } from '@brondal/serving/networks.ts'

const MOST_WAITING = 500
const MOST_FROM_ONE_ADDRESS = 100
const MS_FOR_EACH = 3
const SILENCE_LIMIT_MS = 10_000
/** People's programs speak as soon as they have come, and only a weak line brings it later. */
const SPEAKS_WITHIN_MS = 1000

type Newcomer = {
  socket: Socket
  networks: [Network, ...Network[]]
  cameAt: number
  hasSpoken: boolean
  begin(): void
}

/**
 * Connections that have not shown yet that they belong here. There is always room for one more. It takes the place of
 * somebody who says nothing, if there is one, from the address that crowds the most.
 */
export function createWaitingRoom() {
  const waiting = new Map<string, Newcomer>()
  const ready = new Set<Newcomer>()
  let nextTurn: NodeJS.Timeout | undefined
  let isTurnOfOldest = false

  return {
    /** Encryption costs the most, so it begins with one who speaks after the other, and voice comes in between. */
    enter(socket: Socket, begin: () => void): void {
      const name = nameOf(socket)
      const networks = networksOf(addressOf(socket))
      const newcomer: Newcomer = { socket, networks, cameAt: performance.now(), hasSpoken: false, begin }
      const others = [...waiting.values()]
      const crowded = neighboursOf(networks, others, (other) => other.networks).find(
        ({ neighbours, times }) => neighbours.length >= MOST_FROM_ONE_ADDRESS * times,
      )
      if (crowded) turnOutOneOf(crowded.neighbours)
      else if (others.length >= MOST_WAITING) turnOutOneOf(others)
      waiting.set(name, newcomer)
      const silenceLimit = setTimeout(() => socket.destroy(), SILENCE_LIMIT_MS)
      socket.once('readable', () => {
        clearTimeout(silenceLimit)
        newcomer.hasSpoken = true
        ready.add(newcomer)
        if (!nextTurn) beginWithNext()
      })
      socket.once('close', () => {
        clearTimeout(silenceLimit)
        ready.delete(newcomer)
        if (waiting.get(name) === newcomer) waiting.delete(name)
      })
    },

    /** Its encrypted form may leave in the place of the socket that has entered. */
    leave: (socket: Socket) => void waiting.delete(nameOf(socket)),
  }

  function turnOutOneOf(candidates: Newcomer[]): void {
    const latest = performance.now() - SPEAKS_WITHIN_MS
    const silent = candidates.filter(({ hasSpoken, cameAt }) => !hasSpoken && cameAt < latest)
    const crowd = crowdsOf(silent.length > 0 ? silent : candidates).at(-1)!
    const { socket } = crowd.find(({ hasSpoken }) => !hasSpoken) ?? crowd[0]!
    waiting.delete(nameOf(socket))
    socket.destroy()
  }

  /**
   * Whoever comes alone does not wait for a crowd. But two of a house are one, and others come alone without end: so
   * every other turn is for who has waited longest.
   */
  function beginWithNext(): void {
    nextTurn = undefined
    isTurnOfOldest = !isTurnOfOldest
    const next = isTurnOfOldest ? [...ready][0] : crowdsOf([...ready])[0]?.[0]
    if (!next) return
    ready.delete(next)
    nextTurn = setTimeout(beginWithNext, MS_FOR_EACH)
    if (!next.socket.destroyed) next.begin()
  }
}

/** By their address, the smallest crowd first, and in each whoever has waited longest. */
function crowdsOf(newcomers: Newcomer[]): Newcomer[][] {
  const crowds = [...Map.groupBy(newcomers, ({ networks }) => networks[0].name).values()]
  return crowds.sort((one, other) => one.length - other.length)
}

function nameOf({ remoteAddress, remotePort }: Socket): string {
  return `${remoteAddress} ${remotePort}`
}
