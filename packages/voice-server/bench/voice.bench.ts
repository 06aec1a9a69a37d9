import { fork } from 'node:child_process'
import { once } from 'node:events'
import type { RecordableHistogram } from 'node:perf_hooks'
import { Worker } from 'node:worker_threads'
import type { ServerOrder } from './server-process.ts'
import type { Task } from './voice-clients.ts'

const LISTENERS = 200
/** These have a thread of their own, whose work holds nobody up. The others are only there. */
const WITNESSES = 8
const SPEAKERS = 5
const THREADS = 4
const SECONDS = 5
/** After a few seconds without losses, nothing is said again. */
const SETTLED_AFTER_SECONDS = 11

/** A full evening: 200 people in one channel, of whom 5 talk at once. */
export default async function () {
  const calm = await listen(false)
  const busy = await listen(true)
  return [
    {
      name: '200 listeners, 5 speakers: work of the server',
      value: calm.cores,
      unit: 'cores',
      aim: 'under 0.35',
    },
    {
      name: 'delay of 99 in 100 frames',
      value: calm.delays.percentile(99) / 1000,
      unit: 'ms',
      aim: 'under 10 ms',
    },
    {
      name: 'the same while its main loop is busy',
      value: busy.delays.percentile(99) / 1000,
      unit: 'ms',
      aim: 'under 10 ms',
    },
    { name: 'worst delay of a frame', value: calm.delays.max / 1000, unit: 'ms' },
    { name: 'worst delay of a thread with nothing to do', value: calm.idle.max / 1000, unit: 'ms' },
    { name: 'frames heard', value: calm.heard, unit: '%', aim: '100 %' },
  ]
}

async function listen(isBusy: boolean) {
  const server = fork(new URL('server-process.ts', import.meta.url), [String(LISTENERS + SPEAKERS)])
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
    crowd(SPEAKERS, true),
    crowd(WITNESSES, false),
    ...Array.from({ length: THREADS }, () => crowd((LISTENERS - WITNESSES) / THREADS, false)),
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
  const sent = SPEAKERS * SECONDS * 50 * WITNESSES
  return { cores, delays: delays!, idle: idle!, heard: (100 * delays!.count) / sent }
}
