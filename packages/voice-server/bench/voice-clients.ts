import { createHistogram } from 'node:perf_hooks'
import { setTimeout as delay } from 'node:timers/promises'
import { parentPort, workerData } from 'node:worker_threads'
import { connectTestClient, newIdentity, type TestClient } from '../src/testing/test-client.ts'

export type Task = { port: number; clients: number; talks: boolean; seconds: number }

const FRAME_MS = 20
const FRAME_BYTES = 120

/** Some of the clients of the measurement, in a thread of their own. It reports the delays in microseconds. */
const { port, clients, talks, seconds }: Task = workerData
const delays = createHistogram()
const now = () => performance.timeOrigin + performance.now()
const note = (dueAt: number) => delays.record(Math.max(1, Math.round((now() - dueAt) * 1000)))

const crowd: { client: TestClient; offsetMs: number }[] = []
// One after the other: a crowd that comes at once pushes out its own.
for (let number = 0; number < clients; number += 1) {
  const client = await connectTestClient(port, talks ? 'Speaker' : 'Listener', { identity: newIdentity() })
  client.connection.callback_voice_data = (bytes) =>
    note(new DataView(bytes.buffer, bytes.byteOffset).getFloat64(0))
  crowd.push({ client, offsetMs: (number * FRAME_MS) / clients })
}
parentPort!.postMessage('ready')
parentPort!.once('message', async () => {
  if (clients === 0) await watchTheClock()
  else if (talks) await Promise.all(crowd.map(talk))
  else await delay(seconds * 1000)
  await delay(500)
  parentPort!.postMessage(delays)
})

/** People do not speak in step, so each has its own place within the 20 ms of a frame. */
async function talk({ client, offsetMs }: (typeof crowd)[number]): Promise<void> {
  const start = performance.now() + offsetMs
  for (let count = 0; count < (seconds * 1000) / FRAME_MS; count += 1) {
    await delay(Math.max(0, start + count * FRAME_MS - performance.now()))
    const frame = new DataView(new ArrayBuffer(FRAME_BYTES))
    frame.setFloat64(0, now())
    client.connection.send_voice_data(new Uint8Array(frame.buffer), 4, false)
  }
}

/** Without clients there is nothing to do: whatever comes late here is the machine's own delay. */
async function watchTheClock(): Promise<void> {
  const end = now() + seconds * 1000
  while (now() < end) {
    const dueAt = now() + 2
    await delay(2)
    note(dueAt)
  }
}
