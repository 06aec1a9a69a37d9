import { once } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { type MessagePort, parentPort, workerData } from 'node:worker_threads'
import { connectPort } from '@brondal/threads/port.ts'
import type { VoiceListener, VoiceSender } from '@brondal/voice-engine/messages.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'

// A thread with a voice server and, in place of the audio thread, somebody who speaks and somebody who listens.

const FRAMES = 100
const HEARD_WITHIN_MS = 10_000

const server = await startVoiceServer()
parentPort!.postMessage(server.port)
const [[mouth, ear]] = (await once(parentPort!, 'message')) as [[MessagePort, MessagePort]]

const counts: number[] = []
const listener: VoiceListener = {
  heard({ count }) {
    counts.push(count)
  },
  left() {},
  set_speech_size() {},
}
connectPort(ear, listener)
const { tell } = connectPort<VoiceSender>(mouth, listener)
for (let count = 0; count < FRAMES; count += 1) {
  tell.say({ codec: 4, count: (65_500 + count) & 0xffff, data: new Uint8Array(1), audience: 'channel' })
  await delay(20)
}
const deadline = performance.now() + HEARD_WITHIN_MS
while (counts.length < FRAMES && performance.now() < deadline) await delay(10)
parentPort!.postMessage(counts)
// The main thread may go on.
Atomics.store(workerData as Int32Array, 0, 1)
Atomics.notify(workerData as Int32Array, 0)
await server.close()
mouth.close()
ear.close()
parentPort!.close()
