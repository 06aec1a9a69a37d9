/**
 * Timers that stay punctual while the window is minimised. Those of the page itself are woken once a minute then, and
 * whoever tells others only so often counts as gone.
 */
let clock: Worker | undefined
let latest = 0
const waiting = new Map<number, () => void>()

export type Delay = { id: number; ms: number }

/** The returned function ends it. */
export function after(ms: number, act: () => void): () => void {
  clock ??= startClock()
  const id = ++latest
  waiting.set(id, act)
  clock.postMessage({ id, ms } satisfies Delay)
  return () => waiting.delete(id)
}

export function every(ms: number, act: () => void): () => void {
  let end = after(ms, tick)
  function tick() {
    end = after(ms, tick)
    act()
  }
  return () => end()
}

function startClock(): Worker {
  const worker = new Worker(new URL('./punctual-worker.ts', import.meta.url), { type: 'module' })
  worker.onmessage = ({ data: id }: MessageEvent<number>) => {
    const act = waiting.get(id)
    waiting.delete(id)
    act?.()
  }
  return worker
}
