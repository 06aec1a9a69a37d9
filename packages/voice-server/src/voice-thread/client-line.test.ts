import { randomBytes } from 'node:crypto'
import { createLine, createMemory } from '@brondal/voice-link/datagrams/line.ts'
import { Kind, MOST_BYTES } from '@brondal/voice-link/datagrams/seal.ts'
import { Frame, frame } from '@brondal/voice-link/link.ts'
import { expect, test, vi } from 'vitest'
import type { Audience } from './client.ts'
import { createClientLine } from './client-line.ts'
import { testClient } from './testing.ts'
import type { Address } from './udp-socket.ts'

const home = { address: '192.0.2.1', port: 4000 }
const cafe = { address: '198.51.100.7', port: 5000 }
const stranger = { address: '203.0.113.9', port: 6000 }

test('voice follows a client to a new address once it has answered from there', () => {
  const [id, there, back] = [randomBytes(8), randomBytes(32), randomBytes(32)]
  const client = testClient(7)
  const other = testClient(8)

  const sent: { datagram: Buffer; port: number }[] = []
  const streamed = vi.fn()
  let room = Buffer.alloc(MOST_BYTES)
  const line = createClientLine(
    client,
    { speak: vi.fn(), whisper: vi.fn(), play: vi.fn() },
    { id, sealKey: back, openKey: there },
    {
      socket: {
        addressOf: (place): Address => ({ ...place, record: undefined }),
        room: () => (room = Buffer.alloc(MOST_BYTES)),
        send: (bytes, { port }) => void sent.push({ datagram: room.subarray(0, bytes), port }),
        flush() {},
      },
      stream: streamed,
      lately: () => [],
    },
  )
  const written: Buffer[] = []
  const far = createLine<null>(
    { id, sealKey: there, openKey: back },
    {
      room: () => (room = Buffer.alloc(MOST_BYTES)),
      send: (bytes) => void written.push(room.subarray(0, bytes)),
      isAmong: () => true,
      stream() {},
      lately: () => [],
    },
    0,
  )
  const write = (act: () => void) => {
    act()
    return Buffer.from(written.at(-1)!)
  }
  const knock = () => write(() => far.knock(performance.now()))
  const remember = createMemory<Audience>()
  /** To which ports the server sends what somebody says, and what else it wants there. */
  const hear = () => {
    sent.length = 0
    const audience = { speaker: other, listeners: new Set([client, other]) }
    line.say([remember(frame(Frame.voice, 'hello'), audience, performance.now())], performance.now())
    return sent.map(({ port }) => port)
  }
  const answerWord = () => {
    const received = far.receive(Buffer.from(sent.at(-1)!.datagram), performance.now())
    expect(received?.kind).toBe(Kind.word)
    return write(() => far.send(Kind.wordBack, received!.body))
  }

  const first = knock()
  const caught = Buffer.from(first)
  line.receive(first, home, performance.now())
  const fromHome = answerWord()
  expect(hear()).toEqual([])
  expect(streamed).toHaveBeenCalledOnce()
  line.receive(fromHome, home, performance.now())
  expect(hear()).toEqual([home.port])

  sent.length = 0
  line.receive(caught, stranger, performance.now())
  expect(sent).toEqual([])

  line.receive(knock(), cafe, performance.now())
  expect(sent.map(({ port }) => port)).toEqual([cafe.port])
  const fromCafe = answerWord()
  // Whoever only passes the answer on is not there.
  line.receive(Buffer.from(fromCafe), stranger, performance.now())
  expect(hear()).toEqual([home.port])
  line.receive(knock(), cafe, performance.now())
  const answer = answerWord()
  // Meanwhile the client goes on talking, and is asked again.
  line.receive(knock(), cafe, performance.now() + 150)
  line.receive(answer, cafe, performance.now() + 200)
  expect(hear()).toEqual([cafe.port])
})
