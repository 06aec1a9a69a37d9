import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { MARK } from './mark.ts'

export type DesktopCapturerSource = {
  /** As the track of a page that captures it is called: "screen:" or "window:", and numbers. */
  id: string
  name: string
  /** The address of an image, as the next one. */
  thumbnail?: string
  appIcon?: string
}
export type SourcesOptions = {
  /** Without any, no thumbnails are taken. */
  thumbnailSize: { width: number; height: number }
  fetchWindowIcons: boolean
}

const UNUSED_AFTER_MS = 10_000

let thread: Worker | undefined
let last: Promise<unknown> = Promise.resolve()
let unused: NodeJS.Timeout

/** One list after the other, in a thread that is there only as long as people choose. */
export function listSources(options: SourcesOptions): Promise<DesktopCapturerSource[]> {
  const listing = last.then(() => list(options))
  last = listing.catch(() => {})
  return listing
}

async function list(options: SourcesOptions): Promise<DesktopCapturerSource[]> {
  clearTimeout(unused)
  thread ??= startThread()
  const answered = new AbortController()
  const { signal } = answered
  thread.postMessage(options)
  try {
    const [sources] = await Promise.race([
      once(thread, 'message', { signal }),
      once(thread, 'exit', { signal }),
    ])
    if (!Array.isArray(sources)) throw new Error('The thread that lists screens and windows has ended.')
    return sources
  } finally {
    // Nobody goes on listening for the other one: people may look at the list for long.
    answered.abort()
    unused = setTimeout(endThread, UNUSED_AFTER_MS).unref()
  }
}

function startThread(): Worker {
  const started = new Worker(new URL('./sources-thread.ts', import.meta.url), {
    name: 'screens',
    workerData: { mark: MARK },
    // What the X connection has closed itself would be closed again, when it belongs to somebody else by now.
    trackUnmanagedFds: false,
  })
  started.unref()
  // Whoever waits for a list hears of it.
  started.on('error', () => {})
  started.on('exit', () => {
    if (thread === started) thread = undefined
  })
  return started
}

function endThread(): void {
  void thread?.terminate()
  thread = undefined
}
