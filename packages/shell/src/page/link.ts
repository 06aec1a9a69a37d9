import type { FromPage, PageNote, ToPage } from '../page-messages.ts'
import type { Codec } from '../transport/codec.ts'

type Listener = (...values: unknown[]) => void

/** The page's connection with the main process. What is sent before it stands waits its turn. */
export function openLink({ encode, decode }: Codec, ticket: string, pieceBytes: number) {
  const reconnectAfterMs = 100
  const longestTurnMs = 20
  const asks = new Map<number, PromiseWithResolvers<unknown>>()
  const listeners = new Map<string, Set<{ listener: Listener }>>()
  const received: ToPage[] = []
  const nextTask = new MessageChannel()
  nextTask.port1.onmessage = receiveAll
  // Unlike those of the page that was here before: answers to it may still come.
  let lastAsk = Date.now() * 1000
  let waiting: Uint8Array<ArrayBuffer>[] = []
  let socket = connect()

  return {
    invoke(name: string, ...args: unknown[]): Promise<unknown> {
      const answer = Promise.withResolvers<unknown>()
      lastAsk += 1
      asks.set(lastAsk, answer)
      try {
        post({ ask: lastAsk, name, args })
      } catch (error) {
        asks.delete(lastAsk)
        answer.reject(error)
      }
      return answer.promise
    },

    send(name: string, ...args: unknown[]): void {
      post({ tell: name, args })
    },

    on(name: string, listener: Listener): () => void {
      const subscription = { listener }
      const all = listeners.get(name) ?? new Set()
      listeners.set(name, all.add(subscription))
      return () => all.delete(subscription)
    },

    note: (note: PageNote) => post({ note }),
  }

  function connect(awaits: number[] = []): WebSocket {
    // A blank child window has no address of its own, but the origin of the page that opened it.
    const socket = new WebSocket(`${self.origin.replace('http', 'ws')}/`)
    socket.binaryType = 'arraybuffer'
    socket.addEventListener('open', () => {
      const frames = [join(encode({ hello: ticket })), join(encode({ awaits })), ...waiting]
      waiting = []
      for (const frame of frames) sendInPieces(socket, frame)
    })
    socket.addEventListener('message', ({ data }) => {
      received.push(...(decode(new Uint8Array(data)) as ToPage[]))
      receiveAll()
    })
    socket.addEventListener('close', reconnect)
    return socket
  }

  /** What was on its way is lost. The main process knows which requests it has, and refuses the others. */
  function reconnect() {
    waiting = []
    const awaited = [...asks.keys()]
    setTimeout(() => {
      socket = connect(awaited)
    }, reconnectAfterMs)
  }

  function receiveAll() {
    const until = performance.now() + longestTurnMs
    for (let message = received.shift(); message; message = received.shift()) {
      receive(message)
      // Whoever waits for an answer hears of it a little later. What was sent after it must not overtake it. And while
      // there is a lot to hear, people go on as well.
      const endsTurn = !('event' in message) || performance.now() >= until
      if (endsTurn && received.length > 0) return nextTask.port2.postMessage(null)
    }
  }

  function receive(message: ToPage) {
    if ('event' in message) {
      for (const { listener } of [...(listeners.get(message.event) ?? [])]) tell(listener, message.args)
      return
    }
    if ('milestone' in message) return post({ note: { about: 'milestone' } })
    const id = 'answer' in message ? message.answer : message.refuse
    const ask = asks.get(id)
    asks.delete(id)
    if ('answer' in message) ask?.resolve(message.value)
    else ask?.reject(Object.assign(new Error(message.error.message), message.error))
  }

  function tell(listener: Listener, values: unknown[]) {
    try {
      listener(...values)
    } catch (error) {
      // One failing listener must not keep the others from hearing it.
      reportError(error)
    }
  }

  function post(message: FromPage) {
    const frame = join(encode(message))
    if (socket.readyState === WebSocket.OPEN) sendInPieces(socket, frame)
    else waiting.push(frame)
  }

  function sendInPieces(socket: WebSocket, frame: Uint8Array<ArrayBuffer>) {
    for (let start = 0; start < frame.length; start += pieceBytes) {
      socket.send(frame.subarray(start, start + pieceBytes))
    }
  }

  function join(parts: Uint8Array[]): Uint8Array<ArrayBuffer> {
    const frame = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
    let position = 0
    for (const part of parts) {
      frame.set(part, position)
      position += part.length
    }
    return frame
  }
}
