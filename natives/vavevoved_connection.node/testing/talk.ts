import { once } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { type MessagePort, parentPort, workerData } from 'node:worker_threads'
import { connectPort } from '@brondal/threads/port.ts'
import type { VoiceListener, VoiceSender } from '@brondal/voice-engine/messages.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'

// A thread with a voice server and, in place of the audio thread, somebody who speaks and somebody who listens.

const IN_A_ROW = 50
const SPEAKS_FOR_MS = 20_000

const server = await startVoiceServer()
parentPort!.postMessage(server.port)
const [[mouth, ear]] = (await once(parentPort!, 'message')) as [[MessagePort, MessagePort]]

let last: number | undefined
let inARow = 0
const listener: VoiceListener = {
  heard({ count }) {
    // A computer that stands still loses some. Each begins a new row.
    inARow = last === undefined || count === ((last + 1) & 0xffff) ? inARow + 1 : 1
    last = count
  },
  left() {},
  set_speech_size() {},
}
connectPort(ear, listener)
const { tell } = connectPort<VoiceSender>(mouth, listener)
const until = performance.now() + SPEAKS_FOR_MS
for (let count = 65_500; inARow < IN_A_ROW && performance.now() < until; count += 1) {
  tell.say({ codec: 4, count: count & 0xffff, data: new Uint8Array(1), audience: 'channel' })
  await delay(20)
}
parentPort!.postMessage(inARow)
// The main thread may go on.
Atomics.store(workerData as Int32Array, 0, 1)
Atomics.notify(workerData as Int32Array, 0)
await server.close()
mouth.close()
ear.close()
parentPort!.close()
