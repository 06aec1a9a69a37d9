import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'

type Message = {
  id?: number
  sessionId?: string
  method?: string
  params?: Record<string, unknown>
  result?: unknown
  error?: { message: string; data?: string }
}
export type Command = [method: string, params?: object]
type Answer = { method: string; resolve(result: never): void; reject(error: Error): void }

/** No two sessions share one: what Chromium says of a page that has just gone comes without the page's session. */
let lastId = 0

/** A conversation with one page, or with the browser itself. Its events are named as DevTools names them. */
export class DevToolsSession extends EventEmitter<Record<string, [params: never]>> {
  readonly id?: string
  readonly #post: (message: object) => void
  readonly #waiting = new Map<number, Answer>()
  #ended?: string

  constructor(post: (message: object) => void, id?: string) {
    super()
    this.id = id
    this.#post = post
  }

  command<Result = unknown>(method: string, params: object = {}): Promise<Result> {
    return new Promise((resolve, reject) => {
      if (this.#ended) return reject(new Error(`${method}: ${this.#ended}`))
      lastId += 1
      this.#waiting.set(lastId, { method, resolve, reject })
      this.#post({ id: lastId, method, params, sessionId: this.id })
    })
  }

  receive({ id, method, params, result, error }: Message): void {
    if (method) {
      this.emit(method, params as never)
      return
    }
    const answer = this.#waiting.get(id!)
    this.#waiting.delete(id!)
    if (error) answer?.reject(new Error(`${answer.method}: ${error.message} ${error.data ?? ''}`.trim()))
    else answer?.resolve(result as never)
  }

  /** Whoever waits for an answer will not get one. */
  abandonCommands(reason: string): void {
    for (const { method, reject } of this.#waiting.values()) reject(new Error(`${method}: ${reason}`))
    this.#waiting.clear()
  }

  end(reason: string): void {
    this.#ended = reason
    this.abandonCommands(reason)
    this.emit('ended', undefined as never)
  }
}

/** Goes with `Target.attachedToTarget`. */
export type Attached = {
  session: DevToolsSession
  targetInfo: { targetId: string; url: string; title: string; openerId?: string }
}

/**
 * Speaks with Chromium over the two pipes of `--remote-debugging-pipe`. Answers the session with the browser itself,
 * which tells of those with its pages, as these do of those with their frames.
 */
export function connectDevTools(toChromium: Writable, fromChromium: Readable): DevToolsSession {
  const post = (message: object) => toChromium.write(`${JSON.stringify(message)}\0`)
  const browser = new DevToolsSession(post)
  const sessions = new Map<string, DevToolsSession>()

  readMessages(fromChromium, (message) => {
    const { sessionId, method, params } = message
    const about = String(params?.sessionId)
    if (method === 'Target.attachedToTarget') {
      const session = new DevToolsSession(post, about)
      sessions.set(about, session)
      Object.assign(params!, { session })
    } else if (method === 'Target.detachedFromTarget') {
      sessions.get(about)?.end('The page is gone.')
      sessions.delete(about)
    }
    const session = sessionId ? sessions.get(sessionId) : browser
    session?.receive(message)
  })
  fromChromium.on('close', () => {
    for (const session of [browser, ...sessions.values()]) session.end('Chromium has ended.')
  })
  // Chromium may end while we write. Its end is noticed where it is read.
  toChromium.on('error', () => {})
  fromChromium.on('error', () => {})

  return browser
}

function readMessages(from: Readable, receive: (message: Message) => void): void {
  let parts: Buffer[] = []
  from.on('data', (data: Buffer) => {
    let start = 0
    for (let end = data.indexOf(0); end !== -1; end = data.indexOf(0, start)) {
      parts.push(data.subarray(start, end))
      receive(JSON.parse(Buffer.concat(parts).toString('utf8')))
      parts = []
      start = end + 1
    }
    if (start < data.length) parts.push(data.subarray(start))
  })
}
