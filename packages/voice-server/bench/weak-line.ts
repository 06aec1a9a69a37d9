import { createSocket, type Socket } from 'node:dgram'
import { once } from 'node:events'
import { type AddressInfo, connect, createServer } from 'node:net'

export type Weather = { delayMs: number; jitterMs: number; lostShare: number }

/** Stands between a client and the server, at a port of its own: what takes it comes late, and some datagrams never. */
export async function openWeakLine(serverPort: number, { delayMs, jitterMs, lostShare }: Weather) {
  const clients = new Map<number, Socket>()
  const front = createSocket('udp4')
  const streams = createServer((client) => {
    const server = connect(serverPort, '127.0.0.1')
    for (const [from, to] of [
      [client, server],
      [server, client],
    ] as const) {
      from.on('data', (bytes) => setTimeout(() => to.write(bytes), delayMs))
      from.on('error', () => to.destroy())
      from.on('close', () => to.destroy())
    }
  })
  streams.listen(0, '127.0.0.1')
  await once(streams, 'listening')
  const { port } = streams.address() as AddressInfo
  front.bind(port, '127.0.0.1')
  await once(front, 'listening')

  const random = createRandom()
  function pass(send: () => void): void {
    if (random() >= lostShare) setTimeout(send, delayMs + random() * jitterMs)
  }

  front.on('message', (datagram, from) => {
    let back = clients.get(from.port)
    if (!back) {
      back = createSocket('udp4')
      back.on('message', (answer) => pass(() => front.send(answer, from.port, from.address)))
      clients.set(from.port, back)
    }
    pass(() => back.send(datagram, serverPort, '127.0.0.1'))
  })
  return { port }
}

/** The same weather each time. */
function createRandom(): () => number {
  let state = 1
  return () => {
    state = (state * 48_271) % 0x7fffffff
    return state / 0x7fffffff
  }
}
