import type { PlainError } from '../page-messages.ts'

type Callable = (...args: unknown[]) => unknown

/** How an object looks from the page: its functions by number, everything else as it is. */
export type Shape = { function: number } | { fields: [string, Shape][] } | { value: unknown }
export type Call = {
  function: number
  ask: number
  args: unknown[]
  listeners: [at: number, listener: number][]
}
export type Return = { value: unknown } | { function: number } | { promise: true } | { error: PlainError }
/** What reaches the page later: the answer to a promise, or a call of one of its listeners. */
export type Later =
  { ask: number; value: unknown } | { ask: number; error: PlainError } | { listener: number; args: unknown[] }

/**
 * The bridge script lives apart from the page's own scripts: neither can touch the objects of the other. They
 * meet in events of the window, whose details arrive as copies, and in a message port. This is the bridge's side,
 * `receiveBridge` the page's.
 */
export function createContextBridge(largeBuffers: (value: unknown) => ArrayBuffer[]) {
  const { port1: port, port2: portOfPage } = new MessageChannel()
  const functions: Callable[] = []
  // An event can carry another event target from one world to the other.
  dispatchEvent(new FocusEvent('shell-port', { relatedTarget: portOfPage }))
  addEventListener('shell-call', (event) => {
    const detail = call((event as CustomEvent<Call>).detail)
    dispatchEvent(new CustomEvent<Return>('shell-return', { detail }))
  })
  // A call that carries much comes by the port, where its bytes are handed over and not copied.
  port.onmessage = ({ data }: MessageEvent<Call>) => {
    const result = call(data)
    if (!('promise' in result))
      postLater({ ask: data.ask, ...('function' in result ? { value: undefined } : result) })
  }

  return {
    exposeInMainWorld(property: string, api: Record<string, unknown>) {
      const detail = { property, shape: shapeOf(api) }
      dispatchEvent(new CustomEvent('shell-publish', { detail }))
    },
  }

  function shapeOf(value: unknown): Shape {
    if (typeof value === 'function') return { function: functions.push(value as Callable) - 1 }
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return { value }
    return { fields: Object.entries(value).map(([name, field]) => [name, shapeOf(field)]) }
  }

  function call({ function: number, ask, args, listeners }: Call): Return {
    for (const [at, listener] of listeners)
      args[at] = (...args: unknown[]) => port.postMessage({ listener, args })
    try {
      const result = functions[number]!(...args)
      if (typeof result === 'function') return { function: functions.push(result as Callable) - 1 }
      if (!(result instanceof Promise)) return { value: result }
      result.then(
        (value) => postLater({ ask, value }),
        (error) => postLater({ ask, error: plainError(error) }),
      )
      return { promise: true }
    } catch (error) {
      return { error: plainError(error) }
    }
  }

  function postLater(later: Later) {
    port.postMessage(later, 'value' in later ? largeBuffers(later.value) : [])
  }

  function plainError(error: unknown): PlainError {
    if (!(error instanceof Error)) return { message: String(error) }
    const { message, key, id } = error as Error & { key?: unknown; id?: unknown }
    const plain: PlainError = { message }
    if (typeof key === 'string') plain.key = key
    if (typeof id === 'number') plain.id = id
    return plain
  }
}
