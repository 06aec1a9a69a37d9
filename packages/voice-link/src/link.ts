import { setTimeout as delay } from 'node:timers/promises'
import type { TLSSocket } from 'node:tls'

/**
 * One end of the encrypted connection between a client and the server; both ends use it.
 *
 * Commands and voice share the connection, so a long list could hold up the voice behind it. Therefore only
 * `WINDOW` bytes of commands are ever under way: the other end reports what it has dealt with, and whatever
 * voice there is goes first.
 */
export type Link = {
  /** Sends a command line. Lines arrive whole and in order. */
  sendCommand(line: string | Buffer): void
  /** Sends a voice or whisper frame, or drops it: speech that comes late is worth nothing. */
  sendVoice(frame: Buffer): void
  /** Sends what is waiting, then closes. Resolves when that is done. */
  end(): Promise<void>
  /** The same, but a dead line may come back first. Resolves with whether the other end has read what it was sent. */
  endWhenRead(): Promise<boolean>
  /** Closes at once. */
  destroy(): void
  /** What the other end has yet to read, in bytes. Nothing once it has gone. */
  readonly backlog: number
  /** The last measured time there and back, in milliseconds. */
  readonly pingMs: number
  /** The other end has read what was sent before this moment, as far as it has said so. */
  readonly readUntil: number
  /** How long nothing has come from the other end, though somebody would have read it. */
  readonly silentMs: number
  /** Asks the other end for a sign of life. */
  ask(): void
  /** The other end has given one beside the stream, which a weak line may hold up for long. */
  heardBeside(): void
  readonly traffic: Record<'sent' | 'received', Record<Stream, { packets: number; bytes: number }>>
}

type LinkHandlers = {
  /** A line counts as taken once it has been dealt with. */
  command(line: string, later: Later): void
  voice(frame: Buffer): void
  whisper(frame: Buffer): void
  /** Called once. The reason is empty when the other end closed in good order. */
  closed(reason: string): void
}

/** Whoever has not dealt with something on returning calls it, and then what it answers when that is done. */
export type Later = () => () => void

type Stream = 'speech' | 'keepalive' | 'control'

export const Frame = { command: 1, voice: 2, whisper: 3, taken: 4, ping: 5, pong: 6 } as const
const HEADER_BYTES = 4
const WINDOW = 64 * 1024
const MOST_VOICE_WAITING = WINDOW + 32 * 1024
const MOST_BYTES_WAITING = 16 * 1024 * 1024
const MOST_UNREAD = 256 * 1024
const MOST_CHUNKS = 64
const PING_EVERY_MS = 5000
const SILENCE_LIMIT_MS = 30_000
/** Datagrams still find a way where a router has forgotten the stream. */
const STREAM_SILENCE_LIMIT_MS = 120_000
const GOODBYE_LIMIT_MS = 2000

export function frame(type: number, ...parts: (Buffer | string)[]): Buffer {
  const body = parts.map((part) => (typeof part === 'string' ? Buffer.from(part) : part))
  const header = Buffer.alloc(HEADER_BYTES)
  header.writeUInt8(type)
  header.writeUIntBE(
    body.reduce((bytes, part) => bytes + part.length, 0),
    1,
    3,
  )
  return Buffer.concat([header, ...body])
}

/** Before each frame the link asks how long it may be. A longer one ends the connection. */
export function openLink(socket: TLSSocket, handlers: LinkHandlers, mostBytesPerFrame: () => number): Link {
  const commands: Buffer[] = []
  const urgent: Buffer[] = []
  const traffic = { sent: emptyTraffic(), received: emptyTraffic() }
  let waitingBytes = 0
  let underWay = 0
  let taken = 0
  let flushing = false
  let ending: NodeJS.Timeout | undefined
  let pingMs = 0
  let unanswered: { sentAt: number; isMeasured: boolean } | undefined
  let asksAgain = false
  let readUntil = 0
  let endsOnceReadUntil = Infinity
  let lastHeardAt = performance.now()
  let lastHeardBesideAt = lastHeardAt
  let lastProgressAt = lastHeardAt
  let closeReason = ''
  const closed = Promise.withResolvers<void>()

  // After a sleep, what has come meanwhile is read first.
  const heartbeat = setInterval(() => setImmediate(beat), PING_EVERY_MS)

  socket.setNoDelay(true)
  socket.on('error', () => {
    closeReason ||= 'connection lost'
  })
  socket.on('close', () => {
    clearInterval(heartbeat)
    clearTimeout(ending)
    // People are remembered after they have gone, and what was under way to them or from them can be long.
    commands.length = 0
    urgent.length = 0
    handlers.closed(closeReason)
    closed.resolve()
  })
  receiveFrames()
  ping(true)

  return {
    sendCommand(line) {
      const whole = typeof line === 'string' ? frame(Frame.command, line) : line
      waitingBytes += whole.length
      if (backlog() > MOST_BYTES_WAITING) return fail('too slow to read')
      if (commands.length === 0) lastProgressAt = performance.now()
      send(commands, whole)
    },
    sendVoice(whole) {
      if (keepsUp()) send(urgent, whole)
    },
    end,
    async endWhenRead() {
      endsOnceReadUntil = performance.now()
      // Whoever has read it may close at once, and answers no later question.
      unanswered = undefined
      ping(false)
      await closed.promise
      return readUntil >= endsOnceReadUntil
    },
    destroy: () => socket.destroy(),
    get backlog() {
      return socket.destroyed ? 0 : backlog()
    },
    get pingMs() {
      return pingMs
    },
    get readUntil() {
      return readUntil
    },
    get silentMs() {
      return socket.isPaused() ? 0 : performance.now() - lastHeardAt
    },
    ask: () => ping(false),
    heardBeside() {
      lastHeardBesideAt = performance.now()
    },
    traffic,
  }

  function end(): Promise<void> {
    if (!socket.destroyed) {
      ending ??= setTimeout(() => socket.destroy(), GOODBYE_LIMIT_MS)
      flushSoon()
    }
    return closed.promise
  }

  /** An end that reports more than it reads would otherwise have everything written at once. */
  function backlog(): number {
    return waitingBytes + socket.writableLength
  }

  function keepsUp(): boolean {
    return socket.writableLength < MOST_VOICE_WAITING
  }

  function beat(): void {
    const now = performance.now()
    const silentMs = now - lastHeardAt
    const isBesideSilent = now - lastHeardBesideAt > SILENCE_LIMIT_MS
    if (silentMs > (isBesideSilent ? SILENCE_LIMIT_MS : STREAM_SILENCE_LIMIT_MS)) fail('idle timeout')
    else if (waitingBytes > 0 && now - lastProgressAt > SILENCE_LIMIT_MS) fail('too slow to read')
    else if (now - endsOnceReadUntil > SILENCE_LIMIT_MS) fail('too slow to read')
    else ping(true)
  }

  /** One at a time, so that each answer belongs to its question. An end that is flooded may leave one out. */
  function ping(isMeasured: boolean): void {
    const sentAt = performance.now()
    const isWaiting = !!unanswered && sentAt - unanswered.sentAt < PING_EVERY_MS / 2
    asksAgain = isWaiting
    if (isWaiting || !keepsUp()) return
    unanswered = { sentAt, isMeasured }
    send(urgent, frame(Frame.ping))
  }

  function fail(reason: string): void {
    closeReason ||= reason
    socket.destroy()
  }

  function send(queue: Buffer[], whole: Buffer): void {
    if (ending || socket.destroyed) return
    queue.push(whole)
    flushSoon()
  }

  /** One write for all that one turn of the loop has to say: under load this saves most of the work. */
  function flushSoon(): void {
    if (flushing) return
    flushing = true
    setImmediate(flush)
  }

  function flush(): void {
    flushing = false
    // An end that has said goodbye reads nothing more. To write to it would count as a lost connection.
    if (!socket.writable) return
    const batch = urgent.splice(0)
    let ready = 0
    while (ready < commands.length && (underWay < WINDOW || ending)) {
      const whole = commands[ready]!
      underWay += whole.length
      waitingBytes -= whole.length
      batch.push(whole)
      ready += 1
    }
    commands.splice(0, ready)
    for (const whole of batch) count(traffic.sent, whole[0]!, whole.length)
    if (batch.length > 0) socket.write(batch.length === 1 ? batch[0]! : Buffer.concat(batch))
    if (ending) socket.end()
  }

  function receiveFrames(): void {
    let chunks: Buffer[] = []
    let received = 0
    let wanted = HEADER_BYTES
    let hasEnded = false

    socket.on('data', (chunk: Buffer) => {
      lastHeardAt = performance.now()
      chunks.push(chunk)
      received += chunk.length
      if (received >= wanted) readFrames()
      // Sent one by one, the bytes of a frame would take a hundred times their size.
      else if (chunks.length > MOST_CHUNKS) chunks = [Buffer.concat(chunks)]
    })
    // Thousands of frames may have come at once. Whoever pauses the socket rests from them, too.
    socket.on('resume', readFrames)
    socket.on('close', () => {
      chunks = []
    })
    socket.on('end', () => {
      hasEnded = true
      readFrames()
      // The answer to our goodbye comes from whoever has read all before it.
      if (ending) readUntil = performance.now()
    })

    function readFrames(): void {
      let rest = chunks.length === 1 ? chunks[0]! : Buffer.concat(chunks)
      const mayGoOn = () => !socket.destroyed && (hasEnded || !socket.isPaused())
      wanted = HEADER_BYTES
      try {
        while (rest.length >= HEADER_BYTES && mayGoOn()) {
          const size = HEADER_BYTES + rest.readUIntBE(1, 3)
          if (size > mostBytesPerFrame()) {
            fail('frame too long')
            return
          }
          if (rest.length < size) {
            wanted = size
            break
          }
          const whole = rest.subarray(0, size)
          rest = rest.subarray(size)
          receive(whole[0]!, whole.subarray(HEADER_BYTES))
        }
      } finally {
        chunks = [rest]
        received = rest.length
      }
    }
  }

  function receive(type: number, body: Buffer): void {
    count(traffic.received, type, HEADER_BYTES + body.length)
    if (type === Frame.voice) handlers.voice(body)
    else if (type === Frame.whisper) handlers.whisper(body)
    else if (type === Frame.command) {
      const line = body.toString()
      whenDone(
        (later) => handlers.command(line, later),
        () => reportTaken(HEADER_BYTES + body.length),
      )
    } else if (type === Frame.taken && body.length === 4) {
      underWay = Math.max(0, underWay - body.readUInt32BE())
      lastProgressAt = performance.now()
      if (commands.length > 0) flushSoon()
    } else if (type === Frame.ping) {
      if (keepsUp()) send(urgent, frame(Frame.pong))
    } else if (type === Frame.pong) {
      if (unanswered?.isMeasured) pingMs = performance.now() - unanswered.sentAt
      readUntil = unanswered?.sentAt ?? readUntil
      unanswered = undefined
      if (readUntil >= endsOnceReadUntil) end()
      else if (asksAgain) ping(false)
    } else fail('not a voice connection')
  }

  function reportTaken(bytes: number): void {
    taken += bytes
    if (taken < WINDOW / 4) return
    const report = Buffer.alloc(4)
    report.writeUInt32BE(taken)
    taken = 0
    send(urgent, frame(Frame.taken, report))
  }
}

/** Resolves when the other end has read most of what it was sent. */
export async function whenRead(link: Link): Promise<void> {
  while (link.backlog > MOST_UNREAD) await delay(20)
}

/** Calls `done` once the work is done, which may be later. */
export function whenDone(work: (later: Later) => void, done: () => void): void {
  let isDone = true
  try {
    work(() => {
      isDone = false
      return done
    })
  } finally {
    if (isDone) done()
  }
}

function emptyTraffic(): Record<Stream, { packets: number; bytes: number }> {
  return {
    speech: { packets: 0, bytes: 0 },
    keepalive: { packets: 0, bytes: 0 },
    control: { packets: 0, bytes: 0 },
  }
}

function count(traffic: ReturnType<typeof emptyTraffic>, type: number, bytes: number): void {
  const speech = type === Frame.voice || type === Frame.whisper
  const stream = traffic[speech ? 'speech' : type === Frame.command ? 'control' : 'keepalive']
  stream.packets += 1
  stream.bytes += bytes
}
