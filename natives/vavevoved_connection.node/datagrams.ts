import { createSocket, type Socket } from 'node:dgram'
import type { TLSSocket } from 'node:tls'
import { createBudget } from '@brondal/shared/budget.ts'
import { framesIn } from '@brondal/voice-link/datagrams/frames.ts'
import { createLine, createMemory, LOOK_EVERY_MS } from '@brondal/voice-link/datagrams/line.ts'
import { Kind, lineKeys, MOST_BYTES } from '@brondal/voice-link/datagrams/seal.ts'
import { Frame, type Link } from '@brondal/voice-link/link.ts'

/** Routers forget in half a minute that somebody waits for datagrams. */
const KNOCK_EVERY_MS = 15_000
const FIRST_KNOCKS_MS = [100, 300, 1000, 3000]
/** Old speech is worth nothing. */
const LATELY_MS = 500
const SILENT_ROAD_MS = 1000
/** The end of what was said is said three times. */
const END_AGAIN_MS = [20, 40]
const MOST_DATAGRAMS_PER_SECOND = 20_000
const MOVES_AFTER_MS = 1000

/** Passes on what the server's people say. */
type Hear = (body: Buffer, isWhisper: boolean) => void

/** Voice beside the stream, so that one lost packet holds up nobody: to the address and port that the stream reached. */
export function openDatagrams(stream: TLSSocket, link: Link, hear: Hear) {
  const address = stream.remoteAddress!
  const port = stream.remotePort!
  const family = address.includes(':') ? 6 : 4
  const remember = createMemory<null>()
  const budget = createBudget(MOST_DATAGRAMS_PER_SECOND, MOST_DATAGRAMS_PER_SECOND)
  const { sent, received } = link.traffic
  const timers = new Set<NodeJS.Timeout>()
  let socket: Socket | undefined = openSocket()
  let room: Buffer
  let lately: { frame: Buffer; at: number }[] = []
  let looking: NodeJS.Timeout | undefined
  let heardAt = -Infinity
  let knockedAt = -Infinity

  const line = createLine<null>(
    lineKeys(stream, 'client'),
    {
      room: () => (room = Buffer.allocUnsafe(MOST_BYTES)),
      send(bytes) {
        if (!socket) return
        sent.speech.packets += 1
        sent.speech.bytes += bytes
        socket.send(room, 0, bytes, port, address)
      },
      isAmong: () => true,
      stream: link.sendVoice,
      lately: () => lately.filter(({ at }) => performance.now() - at <= LATELY_MS).map(({ frame }) => frame),
    },
    performance.now(),
  )

  function openSocket(): Socket {
    const opened = createSocket({
      type: `udp${family}`,
      // It is an address already. Looking it up would take a turn for each datagram.
      lookup: (name, _, found) => found(null, name, family),
    })
    // Without a way to the server there is the stream.
    opened.on('error', () => {})
    opened.on('message', receive)
    return opened
  }

  function receive(datagram: Buffer): void {
    if (!budget.spend()) {
      moveAway()
      return
    }
    const now = performance.now()
    const bytes = datagram.length
    const opened = line.receive(datagram, now)
    if (!opened) return
    received.speech.packets += 1
    received.speech.bytes += bytes
    heardAt = now
    link.heardBeside()
    if (opened.kind === Kind.word) {
      line.send(Kind.wordBack, opened.body)
      line.tryAgain(now)
    } else if (opened.kind === Kind.voice) {
      for (const { type, body } of framesIn(opened.body)) hear(body, type === Frame.whisper)
    }
    lookSoon()
  }

  /** Whoever floods us holds up nothing else, and does not know our next port. Until then there is the stream. */
  function moveAway(): void {
    closeSocket()
    later(MOVES_AFTER_MS, () => {
      socket = openSocket()
      knock()
    })
  }

  function closeSocket(): void {
    socket?.close()
    socket = undefined
  }

  function later(ms: number, act: () => void): void {
    const timer = setTimeout(() => {
      timers.delete(timer)
      act()
    }, ms)
    timers.add(timer)
  }

  function knock(): void {
    knockedAt = performance.now()
    line.knock(knockedAt)
    lookSoon()
  }

  function lookSoon(): void {
    looking ??= setTimeout(() => {
      looking = undefined
      if (line.look(performance.now())) lookSoon()
    }, LOOK_EVERY_MS)
  }

  function close(): void {
    clearInterval(knocking)
    clearTimeout(looking)
    for (const timer of timers) clearTimeout(timer)
    closeSocket()
  }

  const knocking = setInterval(knock, KNOCK_EVERY_MS)

  return {
    /** The server knows us from now on, and learns where we are. */
    begin(): void {
      knock()
      for (const ms of FIRST_KNOCKS_MS) later(ms, () => heardAt === -Infinity && knock())
    },

    /** `isEnd` is for the frame that nothing follows. */
    say(frame: Buffer, isEnd: boolean): void {
      const now = performance.now()
      const said = remember(frame, null, now)
      lately = [...lately.filter(({ at }) => now - at <= LATELY_MS), { frame, at: now }]
      line.say([said], now)
      lookSoon()
      if (isEnd) for (const ms of END_AGAIN_MS) later(ms, () => line.sayAgain(said, performance.now()))
    },

    /** How much of its usual size speech may have. */
    get speechSize() {
      return line.speechSize
    },

    /** Voice came by the stream: the server may not know where we are by now. */
    heardByStream(): void {
      const now = performance.now()
      if (now - heardAt > SILENT_ROAD_MS && now - knockedAt > SILENT_ROAD_MS) knock()
    },

    /** Asks the server for a sign of life. */
    ask: () => performance.now() - knockedAt > SILENT_ROAD_MS && knock(),
    /** How long no datagram has come from the server. */
    get silentMs() {
      return performance.now() - heardAt
    },
    close,
  }
}
