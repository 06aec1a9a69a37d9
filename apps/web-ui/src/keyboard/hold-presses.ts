import { endCapture, startCapture } from './typing.ts'

/**
 * People are quick, and would press what lies behind the first question. Whoever listens to the window earlier still
 * hears of it. Answers what lets the keys and clicks go on.
 */
export function holdPresses(): () => void {
  const closing = new AbortController()
  const hold = (event: Event) => {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const press of ['keydown', 'mousedown', 'click'])
    window.addEventListener(press, hold, { capture: true, signal: closing.signal })
  // The main process hears of the keys as well.
  startCapture()
  return () => {
    closing.abort()
    endCapture()
  }
}
