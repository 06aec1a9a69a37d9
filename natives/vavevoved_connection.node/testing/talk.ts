import { once } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { type MessagePort, parentPort } from 'node:worker_threads'
import type { VoiceListener, VoiceSender } from '@brondal/voice-engine/messages.ts'
import { connectPort } from '@brondal/voice-engine/port.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'

// A thread with a voice server and, in place of the audio thread, somebody who speaks and somebody who listens.

const FRAMES = 100

const server = await startVoiceServer()
parentPort!.postMessage(server.port)
const [[mouth, ear]] = (await once(parentPort!, 'message')) as [[MessagePort, MessagePort]]

const counts: number[] = []
let longestDelayMs = 0
const listener: VoiceListener = {
  heard({ count, data }) {
    counts.push(count)
    longestDelayMs = Math.max(longestDelayMs, performance.now() - new Float64Array(data.buffer)[0]!)
  },
  left() {},
}
connectPort(ear, listener)
const { tell } = connectPort<VoiceSender>(mouth, listener)
for (let count = 0; count < FRAMES; count += 1) {
  const data = new Uint8Array(Float64Array.of(performance.now()).buffer)
  tell.say({ codec: 4, count: (65_500 + count) & 0xffff, data, audience: 'channel' })
  await delay(20)
}
await delay(100)
parentPort!.postMessage({ counts, longestDelayMs })
await server.close()
mouth.close()
ear.close()
parentPort!.close()
