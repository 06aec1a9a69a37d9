import { randomBytes } from 'node:crypto'
import { createBudget } from '@brondal/shared/budget.ts'
import { framesIn } from '@brondal/voice-link/datagrams/frames.ts'
import { createLine } from '@brondal/voice-link/datagrams/line.ts'
import { Kind, type LineKeys } from '@brondal/voice-link/datagrams/seal.ts'
import { Frame } from '@brondal/voice-link/link.ts'
import type { Audience, Client, ClientLine, Speaker } from './client.ts'
import type { Address, UdpSocket } from './udp-socket.ts'

const WORD_BYTES = 8
const ASK_AGAIN_MS = 100
/** Speech, reports, and all that waited for the network. */
const DATAGRAMS = { most: 2000, perSecond: 500 }

type Server = {
  socket: UdpSocket
  stream(frame: Buffer, client: Client): void
  /** What the client was meant to hear in the last half second. */
  lately(client: Client): Iterable<Buffer>
}
type From = { address: string; port: number }

export function createClientLine(
  client: Client,
  speaker: Speaker,
  keys: LineKeys,
  { socket, stream, lately }: Server,
): ClientLine {
  const budget = createBudget(DATAGRAMS.most, DATAGRAMS.perSecond)
  const figures = { sent: { packets: 0, bytes: 0 }, received: { packets: 0, bytes: 0 } }
  let home: Address | undefined
  /** Somebody with the client's key is there, or whoever has only caught and sent on what the client said. */
  let claimed: { address: Address; word: Buffer; askedAt: number } | undefined
  let to: Address | undefined

  const line = createLine<Audience>(
    keys,
    {
      room: socket.room,
      send(bytes) {
        if (!to) return
        figures.sent.packets += 1
        figures.sent.bytes += bytes
        socket.send(bytes, to)
      },
      isAmong: (audience) => audience.speaker !== client && audience.listeners.has(client),
      stream: (frame) => stream(frame, client),
      lately: () => lately(client),
    },
    performance.now(),
  )

  /** An address counts once it has sent back a word that only went there. */
  function askForWord(from: From, now: number): void {
    if (!claimed || !isAt(claimed.address, from))
      claimed = { address: socket.addressOf(from), word: randomBytes(WORD_BYTES), askedAt: -Infinity }
    if (now - claimed.askedAt < ASK_AGAIN_MS) return
    // On a slow line, the answer to the last time is still under way.
    claimed.askedAt = now
    to = claimed.address
    line.send(Kind.word, claimed.word)
    to = home
  }

  return {
    isAt: (from) => home !== undefined && isAt(home, from),

    receive(datagram, from, now) {
      const bytes = datagram.length
      const opened = line.receive(datagram, now)
      if (!opened) return false
      if (!budget.spend()) return true
      figures.received.packets += 1
      figures.received.bytes += bytes
      const { kind, body } = opened
      if (kind === Kind.wordBack && claimed && isAt(claimed.address, from) && body.equals(claimed.word)) {
        home = to = claimed.address
        claimed = undefined
        line.tryAgain(now)
      } else if (!home || !isAt(home, from)) askForWord(from, now)
      if (kind !== Kind.voice) return true
      const frames = [...framesIn(body)]
      for (const frame of frames) {
        const comesAgain = frame !== frames.at(-1)
        if (frame.type === Frame.voice) speaker.speak(frame.body, now, comesAgain)
        else if (frame.type === Frame.whisper) speaker.whisper(frame.body, now, comesAgain)
      }
      return true
    },

    say(said, now) {
      if (home) line.say(said, now)
      else for (const { frame } of said) stream(frame, client)
    },
    sayAgain: line.sayAgain,
    look: line.look,

    takeFigures() {
      const { sent, received } = figures
      figures.sent = { packets: 0, bytes: 0 }
      figures.received = { packets: 0, bytes: 0 }
      return { clientId: client.id, sent, received, lossShares: line.lossShares }
    },
  }
}

const isAt = (address: From, from: From) => address.port === from.port && address.address === from.address
