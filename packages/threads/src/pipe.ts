import { once } from 'node:events'
import type { Duplex } from 'node:stream'
import { setTimeout as delay } from 'node:timers/promises'
import { createCodec } from '@brondal/shell/transport/codec.ts'
import { type Answer, type Call, createCalls, type FarEnd } from './calls.ts'

export type PipeLimits = {
  /** 64 KB, unless said otherwise: all of it is read in one go. Whoever sends more at once is cut off. */
  mostBytes?: number
  /** How much of its time this process has for the other one, from 0 to 1. The rest waits there. */
  mostOfTime?: number
}

type Message = Call | Answer

const HEAD_BYTES = 8
/** After a quiet time, so much work is done in one go. */
const MOST_AT_ONCE_MS = 10

const { encode, decode } = createCodec((text) => Buffer.from(text))

/**
 * Connects two processes as `connectPort` does two threads. What is called in one go crosses in one frame. The other
 * process may be a stranger's: whatever it sends, nothing fails here but its own calls.
 */
export function connectPipe<Listener>(
  pipe: Duplex,
  listener: object = {},
  { mostBytes = 64 * 1024, mostOfTime = 1 }: PipeLimits = {},
): FarEnd<Listener> {
  const unsent: Message[] = []
  // Nobody calls what all objects have.
  const calls = createCalls<Listener>(post, Object.assign(Object.create(null), listener))

  function post(message: Message): void {
    const sent = 'error' in message ? { ...message, error: describe(message.error) } : message
    // Whoever calls may change the values right after.
    if (unsent.push(structuredClone(sent)) === 1) setImmediate(() => send(unsent.splice(0)))
  }

  function send(messages: Message[]): void {
    try {
      const frame = Buffer.concat(encode(messages))
      if (frame.length > mostBytes) throw new RangeError(`This is more than ${mostBytes} bytes.`)
      if (pipe.writable) pipe.write(frame)
    } catch (error) {
      const half = messages.length >> 1
      if (half > 0) for (const part of [messages.slice(0, half), messages.slice(half)]) send(part)
      else refuse(messages[0]!, error)
    }
  }

  function refuse(message: Message, error: unknown): void {
    if ('answered' in message) post({ answered: message.answered, error })
    else if (message.question) calls.hear({ answered: message.question, error })
    else console.warn(`[pipe] "${message.name}" was not sent:`, error)
  }

  function hear(messages: unknown): void {
    for (const message of messages as Message[]) {
      try {
        if ('error' in message) calls.hear({ ...message, error: revive(message.error) })
        else calls.hear(message)
      } catch (error) {
        console.warn('[pipe] a call failed:', error)
      }
    }
  }

  // Heard all the time: whoever begins to listen while half a frame is there is called at once, again and again.
  let moreCame = () => {}
  pipe.on('readable', () => moreCame())
  async function read(bytes: number): Promise<Buffer> {
    for (;;) {
      const piece: Buffer | null = pipe.read(bytes)
      if (piece) return piece
      await new Promise<void>((resolve) => {
        moreCame = resolve
      })
    }
  }

  async function listen(): Promise<void> {
    let restsUntil = 0
    for (;;) {
      const head = await read(HEAD_BYTES)
      const length = head.readUInt32BE()
      if (length <= HEAD_BYTES || length > mostBytes) throw new RangeError(`A frame of ${length} bytes`)
      const body = await read(length - HEAD_BYTES)

      const start = performance.now()
      const before = process.threadCpuUsage()
      for (const messages of decode(Buffer.concat([head, body]))) hear(messages)
      const end = performance.now()
      // On a busy computer much of the time goes to others, and is nobody's fault here.
      const { user, system } = process.threadCpuUsage(before)
      const workMs = (user + system) / 1000
      restsUntil = Math.max(restsUntil, start - MOST_AT_ONCE_MS / mostOfTime) + workMs / mostOfTime
      if (restsUntil > end) await delay(restsUntil - end)
      // Whoever reads no answers gets no more of them.
      if (pipe.writableNeedDrain) await once(pipe, 'drain')
    }
  }

  pipe.on('error', () => {})
  pipe.on('close', calls.end)
  listen().catch((error) => pipe.destroy(error))
  return calls.farEnd
}

type Described = { message: string; stack?: string; key?: string }

function describe(error: unknown): Described {
  const { message, stack, key } = Object(error)
  return { message: String(message ?? error), stack, key }
}

function revive(error: unknown): Error {
  const { message, stack, key } = Object(error) as Partial<Described>
  return Object.assign(new Error(String(message)), typeof stack === 'string' && { stack }, key && { key })
}
