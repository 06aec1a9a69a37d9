import { once } from 'node:events'
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads'
import { startVoiceServer } from '@brondal/voice-server/server.ts'

/** The talkers are in the lobby. Each starts and stops again and again. */
type Size = { channels: number; clients: number; talkers?: number }

const FRAME_MS = 20
const TALK_MS = 800
const OPUS = 4

/** A server full of people in a thread of its own, so that a measurement sees only the client's side. */
export async function startFullServer(size: Size): Promise<{ port: number; close(): Promise<unknown> }> {
  const thread = new Worker(new URL(import.meta.url), { workerData: size })
  const [port] = await once(thread, 'message')
  return { port, close: () => thread.terminate() }
}

if (!isMainThread) {
  const { channels, clients, talkers = 0 }: Size = workerData
  const { port, scene } = await startVoiceServer({ maxClients: clients + 100 })
  const channelIds = scene.addChannels(
    Array.from({ length: channels }, (_, at) => ({ name: `Channel ${at}` })),
  )
  scene.addClients(
    Array.from({ length: clients }, (_, at) => ({
      nickname: `Guest ${at}`,
      channelId: channelIds[at % channelIds.length],
    })),
  )
  const talkerIds = scene.addClients(
    Array.from({ length: talkers }, (_, at) => ({ nickname: `Talker ${at}` })),
  )
  const speech = new Uint8Array(100)
  setInterval(() => {
    for (const [at, id] of talkerIds.entries()) {
      const isTalking = Math.trunc((performance.now() + at * 31) / TALK_MS) % 2 === 0
      if (isTalking) scene.speak(id, OPUS, speech)
    }
  }, FRAME_MS)
  parentPort!.postMessage(port)
}
