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

/** Answers undefined when there is no handler. */
export function answerRequest(
  sender: WebContents,
  name: string,
  args: unknown[],
): Promise<unknown> | undefined {
  const handler = handlers.get(name)
  return handler && Promise.try(handler, { sender }, ...(args as never[]))
}

/** Answers whether anybody listens. */
export function receiveMessage(sender: WebContents, name: string, args: unknown[]): boolean {
  const all = [...(listeners.get(name) ?? [])]
  for (const listener of all) {
    Promise.try(listener, { sender }, ...(args as never[])).catch((error) => {
      console.error(`[shell] could not receive "${name}":`, error)
    })
  }
  return all.length > 0
}
