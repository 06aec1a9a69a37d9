import type { BrowserWindow } from '@brondal/shell/browser-window.ts'
import { Failure } from '../i18n/failure.ts'
import { sendToWindow, type Tell } from './broadcast.ts'

/** Whoever asks for something: the page of a window or, without one, a part of the program that asks like a page. */
export type Asker = {
  /** Null for an asker that has none. What cannot do without is wrapped in `inWindow`. */
  window: BrowserWindow | null
  /** Aborted when the asker has gone: what runs for it ends. */
  gone: AbortSignal
  /** Tells the asker alone, now or later. */
  tell: Tell
}

const askers = new WeakMap<BrowserWindow, Asker>()

export function windowAsker(window: BrowserWindow): Asker {
  const known = askers.get(window)
  if (known) return known
  const closed = new AbortController()
  window.once('closed', () => closed.abort())
  const asker: Asker = {
    window,
    gone: closed.signal,
    tell: (event, payload) => sendToWindow(window, event, payload),
  }
  askers.set(window, asker)
  return asker
}

/** For a request whose answer is a menu or a dialog of the asking window. Nobody else can ask for it. */
export function inWindow<Payload, Asked extends Asker, Reply>(
  handle: (payload: Payload, call: Asked & { window: BrowserWindow }) => Reply,
): (payload: Payload, call: Asked) => Reply {
  return (payload, call) => {
    const { window } = call
    if (!window) throw new Failure('dialogs.needsWindow')
    return handle(payload, { ...call, window })
  }
}
