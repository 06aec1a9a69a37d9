import { connectNumberedPort } from '@brondal/threads/numbered-port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import {
  type ServerAddress,
  type ServerNews,
  type ServerOrders,
  THREAD,
  type ThreadNews,
  type ThreadOrders,
} from './messages.ts'

type LinkThread = { openServer(address: ServerAddress, news: ServerNews): ServerOrders }

/** One for all servers. It starts with the first of them, and ends when there has been none for a while. */
let thread: LinkThread | null = null
let lastNumber = THREAD

/** Connects to a server in the link thread. */
export function openServer(address: ServerAddress, news: ServerNews): ServerOrders {
  thread ??= startLink()
  return thread.openServer(address, news)
}

function startLink(): LinkThread {
  const { worker } = startThread(new URL('link-thread.ts', import.meta.url), 'link')
  const listeners = new Map<number, object>()
  const hasServers = () => listeners.size > 1
  const tell = connectNumberedPort(worker, listeners)
  const orders = tell<ThreadOrders>(THREAD)

  listeners.set(THREAD, {
    server_gone(number) {
      listeners.delete(number)
      if (!hasServers()) worker.unref()
    },
    idle() {
      if (hasServers()) return
      thread = null
      orders.end()
    },
    failed: (fault) => console.error('[native] fault in the link thread:', fault),
  } satisfies ThreadNews)
  worker.on('error', (error) => console.error('[native] the link thread has failed:', error))
  worker.on('exit', () => {
    if (thread === started) thread = null
    listeners.delete(THREAD)
    for (const news of listeners.values() as Iterable<ServerNews>) {
      news.connected('unreachable')
      news.disconnected('connection lost')
    }
  })

  const started: LinkThread = {
    openServer(address, news) {
      lastNumber += 1
      listeners.set(lastNumber, news)
      // The program goes on for as long as there is a server.
      worker.ref()
      orders.open_server(lastNumber, address)
      return tell<ServerOrders>(lastNumber)
    },
  }
  return started
}
