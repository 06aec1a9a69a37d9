import { parentPort } from 'node:worker_threads'
import { comeFirst } from '@brondal/threads/come-first.ts'
import { connectNumberedPort } from '@brondal/threads/numbered-port.ts'
import { outlastFaults } from '@brondal/threads/outlast-faults.ts'
import { type ServerNews, THREAD, type ThreadNews, type ThreadOrders } from './messages.ts'
import { openServer } from './server.ts'

// Holds the sockets of all servers, so that voice never waits for the main thread. thread.ts starts it.

const IDLE_AFTER_MS = 60_000

const listeners = new Map<number, object>()
// Lines that arrive together are read together.
const tell = connectNumberedPort(parentPort!, listeners, queueMicrotask)
const main = tell<ThreadNews>(THREAD)
let idle: NodeJS.Timeout | undefined
// Where it is refused, the audio thread tells.
comeFirst().catch(() => {})

listeners.set(THREAD, {
  open_server(number, address) {
    clearTimeout(idle)
    const gone = () => {
      listeners.delete(number)
      main.server_gone(number)
      const isLast = listeners.size === 1
      if (isLast) idle = setTimeout(main.idle, IDLE_AFTER_MS)
    }
    listeners.set(number, openServer(address, tell<ServerNews>(number), gone))
  },
  end: () => parentPort!.close(),
} satisfies ThreadOrders)

outlastFaults((fault) => main.failed(fault))
