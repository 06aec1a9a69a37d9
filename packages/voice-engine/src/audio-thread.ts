import { format } from 'node:util'
import { type MessagePort, parentPort, receiveMessageOnPort } from 'node:worker_threads'
import { comeFirst } from '@brondal/threads/come-first.ts'
import { outlastFaults } from '@brondal/threads/outlast-faults.ts'
import { connectPort } from '@brondal/threads/port.ts'
import { loadBackend } from './devices/load-backend.ts'
import { restBriefly } from './devices/turns.ts'
import type { AudioNews, AudioThread, VoiceListener, VoiceSender } from './messages.ts'
import { createSoundLoop } from './sound-loop.ts'
import { fileThread } from './sounds/sound-file.ts'

// The sound loop in a thread of its own, so that nothing else holds it up. engine.ts starts it.

const orders: Partial<AudioThread> = {}
const { tell: news } = connectPort<AudioNews>(parentPort!, orders)
const loop = createSoundLoop({ now: () => performance.now(), news, loadBackend, hearAll })
let server: MessagePort | null = null

Object.assign(orders, loop, {
  bind(port, closing) {
    const voices = port && connectPort<VoiceSender>(port, listenTo(port))
    const last = server
    server = port
    loop.bind(voices?.tell ?? null, closing)
    last?.close()
  },
  watch_devices: restBriefly,
  async end() {
    await loop.end()
    server?.close()
    // Nothing keeps the thread alive then. The answer still leaves before.
    setImmediate(() => parentPort!.close())
  },
} satisfies Partial<AudioThread>)

/** What a server tells after another one was bound counts for nothing. */
function listenTo(port: MessagePort): VoiceListener {
  return {
    heard: (frame) => (port === server ? loop.heard(frame) : undefined),
    left: (clientId, line) => (port === server ? loop.left(clientId, line) : undefined),
    set_speech_size: (share) => (port === server ? loop.set_speech_size(share) : undefined),
  }
}

/** The thread waits for the speakers, and what others say waits for the thread: up to 10 ms. */
function hearAll(): void {
  if (!server) return
  for (let call = receiveMessageOnPort(server); call; call = receiveMessageOnPort(server)) {
    server.emit('message', call.message)
  }
}

// Only the main thread's console reaches the log file.
for (const level of ['info', 'warn', 'error'] as const) {
  console[level] = (...values) => news.logged(level, format(...values))
}
console.log = console.info

// Otherwise the first sound would wait for it.
fileThread()

comeFirst().catch((error) => console.info(`[audio-perf] voice does not come first: ${error.message}`))

outlastFaults((fault) => console.error('[native-voice] fault in the audio thread:', fault))
