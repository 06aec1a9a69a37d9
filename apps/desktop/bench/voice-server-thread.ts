import { once } from 'node:events'
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads'
import { startVoiceServer } from '@brondal/voice-server/server.ts'

type Size = { channels: number; clients: number }

/** A server full of people in a thread of its own, so that a measurement sees only the client's side. */
export async function startFullServer(size: Size): Promise<{ port: number; close(): Promise<unknown> }> {
  const thread = new Worker(new URL(import.meta.url), { workerData: size })
  const [port] = await once(thread, 'message')
  return { port, close: () => thread.terminate() }
}

if (!isMainThread) {
  const { channels, clients }: Size = workerData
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
  parentPort!.postMessage(port)
}
