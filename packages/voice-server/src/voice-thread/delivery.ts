import type { Said } from '@brondal/voice-link/datagrams/line.ts'
import type { Audience, Client } from './client.ts'
import type { StreamFrame } from './messages.ts'

const LATELY_MS = 500
/** The end of what was said is said three times. */
const END_AGAIN_MS = [20, 40]

type Ways = {
  /** The datagrams that have been written by now. */
  sendAll(): void
  /** Something goes by this client's line. */
  watch(client: Client): void
  passOn(frames: StreamFrame[]): void
}

/** Brings frames to those whom they are for. What came for somebody while the thread was busy goes in one datagram. */
export function createDelivery({ sendAll, watch, passOn }: Ways) {
  let waiting = new Map<Client, Said<Audience>[]>()
  let forStreams = new Map<Buffer, number[]>()
  let lately: { frame: Buffer; audience: Audience; at: number }[] = []
  let isWaiting = false

  function flushSoon(): void {
    if (isWaiting) return
    isWaiting = true
    setImmediate(flush)
  }

  function flush(): void {
    isWaiting = false
    const now = performance.now()
    const toSend = waiting
    waiting = new Map()
    for (const [client, said] of toSend) {
      if (client.line) {
        client.line.say(said, now)
        watch(client)
      } else for (const { frame } of said) stream(frame, client)
    }
    sendAll()
    if (forStreams.size === 0) return
    const toPassOn = [...forStreams]
    forStreams = new Map()
    // A part of a buffer would go to the other thread with all of it.
    passOn(toPassOn.map(([frame, clientIds]) => ({ frame: new Uint8Array(frame), clientIds })))
  }

  function stream(frame: Buffer, { id }: Client): void {
    const clientIds = forStreams.get(frame)
    if (clientIds) clientIds.push(id)
    else forStreams.set(frame, [id])
    flushSoon()
  }

  return {
    stream,

    pass(said: Said<Audience>, isEnd: boolean): void {
      const { frame, listeners: audience } = said
      const now = performance.now()
      lately.push({ frame, audience, at: now })
      if (now - lately[0]!.at > 2 * LATELY_MS) lately = lately.filter(({ at }) => now - at <= LATELY_MS)
      for (const client of audience.listeners) {
        if (client === audience.speaker || client.presence.isDeaf) continue
        const before = waiting.get(client)
        if (before) before.push(said)
        else waiting.set(client, [said])
      }
      flushSoon()
      if (!isEnd) return
      for (const ms of END_AGAIN_MS) {
        setTimeout(() => {
          for (const client of audience.listeners) {
            if (client !== audience.speaker) client.line?.sayAgain(said, performance.now())
          }
          sendAll()
        }, ms)
      }
    },

    *lately(client: Client): Generator<Buffer> {
      const now = performance.now()
      for (const { frame, audience, at } of lately) {
        if (now - at <= LATELY_MS && audience.speaker !== client && audience.listeners.has(client))
          yield frame
      }
    },
  }
}
