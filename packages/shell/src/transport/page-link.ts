import type { WebSocket } from 'ws'
import type { FromPage, ToPage } from '../page-messages.ts'
import { createCodec } from './codec.ts'
import { createAssembler } from './pieces.ts'

const { encode, decode } = createCodec((text) => Buffer.from(text))
/** Larger parts are sent on their own: joining them would copy them. */
const LARGE_PART_BYTES = 65_536
/** After so much, a page has to say that it keeps up. Each message costs it time beside its length. */
const MILE_BYTES = 512 * 1024
const MESSAGE_BYTES = 5_000
/** One that has said nothing for so long hangs, and holds up nobody. */
const HANGS_AFTER_MS = 3_000

export type LinkedPage = {
  outbox: Outbox
  /** Answers whether the page may send this. */
  receive(message: FromPage): boolean
}

/**
 * Speaks with the script that the shell has put into the top frame of a page. Only that script knows the ticket of
 * its page, by which `pageOf` finds who takes its messages. Whoever sends anything else is cut off.
 */
export function welcomePage(socket: WebSocket, pageOf: (ticket: string) => LinkedPage | undefined): void {
  const assemble = createAssembler()
  let page: LinkedPage | undefined
  let isTrusted = true

  socket.on('message', (piece: Buffer) => {
    for (const message of isTrusted ? readMessages(piece) : []) {
      if (message && heed(message)) continue
      cutOff(message)
      // An unknown name is a mistake: what else the page has sent until it hears of the end still counts.
      isTrusted = message !== undefined && page !== undefined
      if (!isTrusted) return
    }
  })
  socket.on('close', () => page?.outbox.disconnect(socket))
  // After an oversized or broken frame there is nothing more to say.
  socket.on('error', () => socket.terminate())

  function readMessages(piece: Buffer): (FromPage | undefined)[] {
    try {
      // Nobody gets our memory for a large frame before we know who it is.
      const frames = page ? assemble(piece) : piece
      return frames ? decode(frames).map((message) => (isMessage(message) ? message : undefined)) : []
    } catch {
      return [undefined]
    }
  }

  function heed(message: FromPage): boolean {
    if (!page) {
      page = 'hello' in message ? pageOf(message.hello) : undefined
      page?.outbox.connect(socket)
      return page !== undefined
    }
    return page.receive(message)
  }

  function cutOff(message: FromPage | undefined) {
    console.warn('[shell] cut off a page that sent what it may not:', describe(message))
    page?.outbox.disconnect(socket)
    socket.close()
  }
}

function isMessage(value: unknown): value is FromPage {
  if (typeof value !== 'object' || value === null) return false
  if ('hello' in value) return true
  if ('awaits' in value) return Array.isArray(value.awaits)
  if ('note' in value) return typeof value.note === 'object' && value.note !== null
  return 'args' in value && Array.isArray(value.args)
}

/** Names only: what a page sends may be secret. */
function describe(message: FromPage | undefined): string {
  if (!message) return 'a broken frame'
  if ('ask' in message) return `the request "${message.name}"`
  if ('tell' in message) return `the message "${message.tell}"`
  return 'hello' in message ? 'the greeting of a window that is not open' : 'an unknown message'
}

export type Outbox = ReturnType<typeof createOutbox>

/** The way to one page. What is posted while the page has no connection waits for the next one. */
export function createOutbox() {
  let waiting: Uint8Array[] = []
  let socket: WebSocket | undefined
  let sinceMilestone = 0
  let milestonesAhead = 0
  let keptUpAt = 0

  return {
    post(message: ToPage) {
      // Sent together with whatever else this turn brings: each frame of its own costs more than it carries.
      if (waiting.length === 0) setImmediate(send)
      const parts = encode(message)
      waiting.push(...parts)
      sinceMilestone += MESSAGE_BYTES
      for (const { length } of parts) sinceMilestone += length
      if (sinceMilestone < MILE_BYTES) return
      sinceMilestone = 0
      if (milestonesAhead === 0) keptUpAt = performance.now()
      milestonesAhead += 1
      waiting.push(...encode({ milestone: true }))
    },
    reached() {
      milestonesAhead = Math.max(0, milestonesAhead - 1)
      keptUpAt = performance.now()
    },
    isBehind: () => !!socket && milestonesAhead > 1 && performance.now() - keptUpAt < HANGS_AFTER_MS,
    connect(to: WebSocket) {
      socket = to
      // What was on its way before is lost.
      milestonesAhead = 0
      send()
    },
    disconnect(from: WebSocket) {
      if (socket === from) socket = undefined
    },
  }

  function send() {
    if (!socket || waiting.length === 0) return
    const fragments = joinSmallParts(waiting)
    waiting = []
    for (const [at, fragment] of fragments.entries()) {
      socket.send(fragment, { binary: true, fin: at === fragments.length - 1 })
    }
  }
}

function joinSmallParts(parts: Uint8Array[]): Uint8Array[] {
  const joined: Uint8Array[] = []
  let small: Uint8Array[] = []
  for (const part of parts) {
    if (part.length < LARGE_PART_BYTES) small.push(part)
    else {
      joined.push(Buffer.concat(small), part)
      small = []
    }
  }
  return [...joined, Buffer.concat(small)]
}
