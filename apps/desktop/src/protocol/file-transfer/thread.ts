import { rmSync } from 'node:fs'
import { Worker } from 'node:worker_threads'
import { unfinishedPath } from '../../files/whole-file.ts'
import { getAppLocale } from '../../i18n/app-locale.ts'
import type { FileTransfer, Order, Report } from './messages.ts'

type Running = PromiseWithResolvers<void> & {
  /** Hears how many bytes have moved so far. */
  moved(bytes: number): void
  unfinished: string
}

const running = new Map<number, Running>()
let thread: Worker | undefined
let lastId = 0

/** Moves a file in a thread of its own: the main one carries what all servers and windows say. */
export async function transferFile(
  transfer: FileTransfer,
  { signal, moved }: { signal: AbortSignal; moved(bytes: number): void },
): Promise<void> {
  signal.throwIfAborted()
  thread ??= startThread()
  const id = ++lastId
  const unfinished = transfer.direction === 'download' ? unfinishedPath(transfer.path) : ''
  const ended = Promise.withResolvers<void>()
  const end = () => tell({ id, ends: true })
  running.set(id, { ...ended, moved, unfinished })
  signal.addEventListener('abort', end)
  tell({ id, transfer, unfinished, locale: getAppLocale() })
  try {
    await ended.promise
  } finally {
    running.delete(id)
    signal.removeEventListener('abort', end)
  }
}

const tell = (order: Order) => thread?.postMessage(order)

function startThread(): Worker {
  const started = new Worker(new URL('./worker.ts', import.meta.url), {
    // Each piece of a file is garbage a moment later. With more room, much of a film would lie there.
    resourceLimits: { maxYoungGenerationSizeMb: 2 },
  })
  // It waits for work as long as the application runs, and keeps nobody from ending that.
  started.unref()
  started.on('message', hear)
  started.on('error', (error) => {
    thread = undefined
    for (const { reject } of running.values()) reject(error)
  })
  process.once('exit', removeUnfinished)
  return started
}

function hear({ id, ...report }: Report): void {
  const transfer = running.get(id)
  if ('moved' in report) transfer?.moved(report.moved)
  else if ('failure' in report) transfer?.reject(Object.assign(new Error(), report.failure))
  else transfer?.resolve()
}

/** The thread ends with the application, in the middle of whatever it does. */
function removeUnfinished(): void {
  for (const { unfinished } of running.values()) if (unfinished) rmSync(unfinished, { force: true })
}
