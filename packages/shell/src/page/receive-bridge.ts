import type { Call, Later, Return, Shape } from './publish.ts'

/** Runs among the page's own scripts, before all of them, and puts together what the bridge script publishes. */
export function receiveBridge(largeBuffers: (value: unknown) => ArrayBuffer[]) {
  // Kept from the page's scripts, which may replace what all of them use.
  const dispatch = dispatchEvent.bind(window)
  const openWindow = open.bind(window)
  const asks = new Map<number, PromiseWithResolvers<unknown>>()
  const listeners = new Map<number, (...args: unknown[]) => unknown>()
  let port: MessagePort
  let lastAsk = 0
  let lastListener = 0
  let returned: Return

  addEventListener('shell-port', receivePort as EventListener, { once: true })
  addEventListener('shell-return', (event) => {
    returned = (event as CustomEvent<Return>).detail
  })
  addEventListener('shell-publish', (event) => {
    const { property, shape } = (event as CustomEvent<{ property: string; shape: Shape }>).detail
    Object.defineProperty(window, property, { value: build(shape), enumerable: true })
  })

  // Chromium refuses some windows the right to close themselves, so the shell does it.
  window.close = () => void dispatch(new Event('shell-close'))
  // A blank window is drawn by its opener, which needs it at once. Any other is for the main process to open.
  window.open = (address = '', frameName = '', features = '') => {
    // Without "popup" it would be a browser's window, with tabs.
    if (/^(about:blank)?(#|$)/.test(String(address)))
      return openWindow(address, frameName, `popup,${features}`)
    const detail = { address: new URL(address, document.baseURI).href, frameName }
    dispatch(new CustomEvent('shell-open', { detail }))
    return null
  }

  function receivePort(event: FocusEvent) {
    event.stopImmediatePropagation()
    port = event.relatedTarget as MessagePort
    port.onmessage = ({ data }: MessageEvent<Later>) => {
      if ('listener' in data) return void listeners.get(data.listener)?.(...data.args)
      const ask = asks.get(data.ask)
      asks.delete(data.ask)
      if ('error' in data) ask?.reject(Object.assign(new Error(data.error.message), data.error))
      else ask?.resolve(data.value)
    }
  }

  function build(shape: Shape): unknown {
    if ('function' in shape) return (...args: unknown[]) => call(shape.function, args)
    if ('value' in shape) return shape.value
    return Object.freeze(Object.fromEntries(shape.fields.map(([name, field]) => [name, build(field)])))
  }

  function call(number: number, given: unknown[]): unknown {
    lastAsk += 1
    const ask = lastAsk
    const detail: Call = { function: number, ask, args: [...given], listeners: [] }
    given.forEach((value, at) => {
      if (typeof value !== 'function') return
      detail.args[at] = undefined
      lastListener += 1
      listeners.set(lastListener, value as () => unknown)
      detail.listeners.push([at, lastListener])
    })

    if (largeBuffers(detail.args).length > 0) {
      const own = withOwnBytes(detail)
      port.postMessage(own, largeBuffers(own))
      return answerTo(ask)
    }
    dispatch(new CustomEvent('shell-call', { detail }))
    if ('promise' in returned) return answerTo(ask)
    if ('error' in returned) throw Object.assign(new Error(returned.error.message), returned.error)
    const result = build(returned)
    if (typeof result !== 'function') return result
    // It ends what the call has begun. Listeners hold a lot, and nobody calls these any more.
    return (...args: unknown[]) => {
      for (const [, listener] of detail.listeners) listeners.delete(listener)
      return result(...args)
    }
  }

  function answerTo(ask: number): Promise<unknown> {
    const answer = Promise.withResolvers<unknown>()
    asks.set(ask, answer)
    return answer.promise
  }

  /** The page keeps its bytes: the copies are what is handed over. */
  function withOwnBytes(value: unknown): unknown {
    if (value instanceof ArrayBuffer || value instanceof Uint8Array) return value.slice()
    if (ArrayBuffer.isView(value)) return structuredClone(value)
    if (Array.isArray(value)) return value.map(withOwnBytes)
    if (Object.prototype.toString.call(value) !== '[object Object]') return value
    return Object.fromEntries(
      Object.entries(value as object).map(([name, field]) => [name, withOwnBytes(field)]),
    )
  }
}

/** Bytes that are too many to be copied on each step of their way. */
export function largeBuffers(value: unknown): ArrayBuffer[] {
  const largeBytes = 1_000_000
  const found = new Set<ArrayBuffer>()
  look(value)
  return [...found]

  function look(value: unknown) {
    if (typeof value !== 'object' || value === null) return
    const buffer = ArrayBuffer.isView(value) ? value.buffer : value
    if (buffer instanceof ArrayBuffer) {
      if (buffer.byteLength >= largeBytes) found.add(buffer)
    } else {
      for (const field of Object.values(value)) look(field)
    }
  }
}
