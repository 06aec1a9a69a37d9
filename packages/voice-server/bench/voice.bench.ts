import { once } from 'node:events'
import { createHistogram, type RecordableHistogram } from 'node:perf_hooks'
import { Worker } from 'node:worker_threads'
import { startVoiceServer } from '../src/server.ts'
import type { Task } from './voice-clients.ts'

const LISTENERS = 200
const SPEAKERS = 5
const THREADS = 4
const SECONDS = 5

/** A full evening: 200 people in one channel, of whom 5 talk at once. */
export default async function () {
  // All come from one address, which does not get every place.
  const server = await startVoiceServer({ maxClients: 2 * (LISTENERS + SPEAKERS) })
  const crowd = (clients: number, talks: boolean): Task => ({
    port: server.port,
    clients,
    talks,
    seconds: SECONDS,
  })
  // The clients run elsewhere, so that this thread's work is the server's alone.
  const tasks = [
    crowd(0, false),
    crowd(SPEAKERS, true),
    ...Array<Task>(THREADS).fill(crowd(LISTENERS / THREADS, false)),
  ]
  const workers = tasks.map(
    (task) => new Worker(new URL('voice-clients.ts', import.meta.url), { workerData: task }),
  )
  await Promise.all(workers.map((worker) => once(worker, 'message')))

  const before = process.threadCpuUsage()
  const start = performance.now()
  const reports = workers.map((worker) => once(worker, 'message') as Promise<[RecordableHistogram]>)
  for (const worker of workers) worker.postMessage('go')
  const [idle, ...heard] = (await Promise.all(reports)).map(([report]) => report)
  const { user, system } = process.threadCpuUsage(before)
  const cores = (user + system) / 1000 / (performance.now() - start)

  await Promise.all(workers.map((worker) => worker.terminate()))
  await server.close()
  const delays = createHistogram()
  for (const report of heard) delays.add(report)
  const sent = SPEAKERS * SECONDS * 50 * (LISTENERS + SPEAKERS - 1)
  return [
    { name: '200 listeners, 5 speakers: work of the server', value: cores, unit: 'cores' },
    { name: 'delay of 99 in 100 frames', value: delays.percentile(99) / 1000, unit: 'ms at most' },
    { name: 'worst delay of a frame', value: delays.max / 1000, unit: 'ms' },
    { name: 'worst delay of a thread with nothing to do', value: idle!.max / 1000, unit: 'ms' },
    { name: 'frames heard', value: (100 * delays.count) / sent, unit: '%', aim: '100 %' },
  ]
}
