import type { PlainError } from './page-messages.ts'
import type { LinkedPage, Outbox } from './transport/page-link.ts'
import type { WebContents } from './web-contents.ts'

export type IpcMainEvent = {
  /** The page that asks. `BrowserWindow.fromWebContents` answers its window. */
  sender: WebContents
}
type Handler = (event: IpcMainEvent, ...args: never[]) => unknown

const handlers = new Map<string, Handler>()
const listeners = new Map<string, Set<Handler>>()

/** What the pages can ask and tell the main process. */
export const ipcMain = {
  /**
   * The page gets what the handler returns or promises, or an error with the message, the `key` and the `id` of what it
   * throws.
   */
  handle(name: string, handler: Handler): void {
    if (handlers.has(name)) throw new Error(`"${name}" has a handler already.`)
    handlers.set(name, handler)
  },

  removeHandler(name: string): void {
    handlers.delete(name)
  },

  on(name: string, listener: Handler): void {
    listeners.set(name, (listeners.get(name) ?? new Set()).add(listener))
  },

  off(name: string, listener: Handler): void {
    listeners.get(name)?.delete(listener)
  },
}

/** Who takes what a page sends. Answers go to its outbox. */
export function receiverOf(sender: WebContents, outbox: Outbox): LinkedPage['receive'] {
  /** What the application works on. */
  const asked = new Set<number>()

  return (message) => {
    if ('note' in message) return sender.page.emit('note', message.note)
    if ('tell' in message) return receiveMessage(sender, message.tell, message.args)
    if ('awaits' in message) return refuseLost(message.awaits)
    return 'ask' in message && answer(message.ask, message.name, message.args)
  }

  function answer(ask: number, name: string, args: unknown[]): boolean {
    const reply = answerRequest(sender, name, args)
    if (!reply) return false
    asked.add(ask)
    reply
      .then((value) => outbox.post({ answer: ask, value }))
      .catch((error) => outbox.post({ refuse: ask, error: plainError(error) }))
      .finally(() => asked.delete(ask))
    return true
  }

  /** Some requests may have been on their way when the page's connection ended. */
  function refuseLost(awaited: number[]): true {
    const error = { message: 'The connection with the main process has ended.' }
    for (const ask of awaited) if (!asked.has(ask)) outbox.post({ refuse: ask, error })
    return true
  }
}

/** Answers undefined when there is no handler. */
function answerRequest(sender: WebContents, name: string, args: unknown[]): Promise<unknown> | undefined {
  const handler = handlers.get(name)
  return handler && Promise.try(handler, { sender }, ...(args as never[]))
}

/** Answers whether anybody listens. */
function receiveMessage(sender: WebContents, name: string, args: unknown[]): boolean {
  const all = [...(listeners.get(name) ?? [])]
  for (const listener of all) {
    Promise.try(listener, { sender }, ...(args as never[])).catch((error) => {
      console.error(`[shell] could not receive "${name}":`, error)
    })
  }
  return all.length > 0
}

function plainError(error: unknown): PlainError {
  if (!(error instanceof Error)) return { message: String(error) }
  const { message, key, id } = error as Error & { key?: unknown; id?: unknown }
  const plain: PlainError = { message }
  if (typeof key === 'string') plain.key = key
  if (typeof id === 'number') plain.id = id
  return plain
}
