import { fork } from 'node:child_process'
import { once } from 'node:events'
import type { RecordableHistogram } from 'node:perf_hooks'
import { Worker } from 'node:worker_threads'
import type { ServerOrder } from './server-process.ts'
import type { Task } from './voice-clients.ts'

const THREADS = 4
const SECONDS = 5
/** After a few seconds without losses, nothing is said again. */
const SETTLED_AFTER_SECONDS = 11

type Crowd = {
  speakers: number
  listeners: number
  /** These have a thread of their own, whose work holds nobody up. The others are only there. */
  witnesses: number
  /** Whether the main loop of the server is. */
  isBusy?: boolean
}

/** How people in one channel hear each other, and what that costs the server. */
export async function listen({ speakers, listeners, witnesses, isBusy = false }: Crowd) {
  const server = fork(new URL('server-process.ts', import.meta.url), [String(listeners + speakers)])
  const order = (what: ServerOrder) => server.send(what)
  const [{ port }] = await once(server, 'message')
  let firstId = 1
  const crowd = (clients: number, talks: boolean): Task => {
    firstId += clients
    const times = { settleSeconds: SETTLED_AFTER_SECONDS, seconds: SECONDS }
    return { port, firstId: firstId - clients, clients, talks, ...times }
  }
  const tasks = [
    crowd(0, false),
    crowd(speakers, true),
    crowd(witnesses, false),
    ...Array.from({ length: THREADS }, () => crowd((listeners - witnesses) / THREADS, false)),
  ]
  const workers = tasks.map(
    (task) => new Worker(new URL('voice-clients.ts', import.meta.url), { workerData: task }),
  )
  await Promise.all(workers.map((worker) => once(worker, 'message')))
  if (isBusy) order('be busy')

  const reports = workers.map((worker) => once(worker, 'message') as Promise<[RecordableHistogram]>)
  for (const worker of workers) worker.postMessage('go')
  const work = async () => {
    order('count work')
    const [{ work }] = await once(server, 'message')
    return (work.user + work.system) / 1000
  }
  await new Promise((resolve) => setTimeout(resolve, SETTLED_AFTER_SECONDS * 1000))
  const before = await work()
  const start = performance.now()
  await new Promise((resolve) => setTimeout(resolve, SECONDS * 1000))
  const cores = ((await work()) - before) / (performance.now() - start)
  const [idle, , delays] = (await Promise.all(reports)).map(([report]) => report)

  await Promise.all(workers.map((worker) => worker.terminate()))
  server.disconnect()
  await once(server, 'exit')
  // The delays of no frames would count as none.
  if (delays!.count === 0) throw new Error('Nobody has heard anything.')
  const sent = speakers * SECONDS * 50 * witnesses
  return { cores, delays: delays!, idle: idle!, heard: (100 * delays!.count) / sent }
}
