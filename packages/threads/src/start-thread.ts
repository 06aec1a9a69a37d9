import { getCompileCacheDir } from 'node:module'
import { MessageChannel, Worker } from 'node:worker_threads'

const ENDS_WITHIN_MS = 2000

type Running = { end(): void; hasEnded: Int32Array }
const running = new Set<Running>()

/**
 * Starts a thread that ends itself when it is told to, also in the midst of its start. Ended from outside, as Node does
 * when the program ends, it would often take the program with it.
 */
export function startThread(script: URL, name: string): { worker: Worker; end(): void } {
  const { port1, port2 } = new MessageChannel()
  const hasEnded = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT))
  const worker = new Worker(new URL('thread.js', import.meta.url), {
    name,
    workerData: { script: script.href, orders: port2, hasEnded, compiled: getCompileCacheDir() },
    transferList: [port2],
  })
  const thread: Running = { end: () => port1.postMessage('end'), hasEnded }
  // Before others hear of the end of this thread, which may be one itself.
  if (running.size === 0) process.prependListener('exit', endAll)
  running.add(thread)
  worker.on('exit', () => {
    running.delete(thread)
    if (running.size === 0) process.off('exit', endAll)
  })
  return { worker, end: thread.end }
}

/** The program ends as soon as this returns. */
function endAll(): void {
  const until = performance.now() + ENDS_WITHIN_MS
  for (const { end } of running) end()
  for (const { hasEnded } of running) Atomics.wait(hasEnded, 0, 0, Math.max(0, until - performance.now()))
}
