import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { MessageChannel, Worker } from 'node:worker_threads'
import { loadNativeConnection } from '@brondal/native-bridge/load.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { connectTestClient } from '@brondal/voice-server/testing/test-client.ts'
import { expect, onTestFinished, test, vi } from 'vitest'

async function openListener(greeting?: string): Promise<number> {
  const listener = createServer((socket) => {
    onTestFinished(() => void socket.destroy())
    if (greeting) socket.end(greeting)
  })
  await new Promise<void>((resolve) => listener.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void listener.close())
  return (listener.address() as AddressInfo).port
}

test.each([
  { when: 'nobody listens', port: async () => 1, code: 'connection refused' },
  { when: 'the server is none for voice', port: () => openListener('220 mail'), code: 'no voice server' },
  { when: 'nobody answers', port: () => openListener(), timeout: 300, code: 'no answer' },
  { when: 'there is no such port', port: async () => 70_000, code: 'invalid port' },
])('a connect says what is wrong when $when, and only afterwards', async ({ port, timeout = 9000, code }) => {
  vi.spyOn(console, 'info').mockReturnValue()
  const loaded = loadNativeConnection()
  if (!loaded.ok) throw new Error(loaded.error)
  const connection = loaded.module.spawn_server_connection()
  const remote_port = await port()
  const callback = vi.fn()
  connection.connect({ remote_host: '127.0.0.1', remote_port, timeout, teamspeak: false, callback })
  expect(callback).not.toHaveBeenCalled()
  await soon(() => expect(callback).toHaveBeenCalled())
  expect(connection.error_message(callback.mock.calls[0]![0])).toBe(code)
  await new Promise<void>((resolve) => connection.disconnect('', resolve))
  loaded.module.destroy_server_connection(connection)
  expect(callback).toHaveBeenCalledOnce()
})

test('people hear each other while the main thread is busy', async () => {
  const isOver = new Int32Array(new SharedArrayBuffer(4))
  const thread = new Worker(new URL('testing/talk.ts', import.meta.url), { workerData: isOver })
  const [port] = await once(thread, 'message')
  const ends = []
  for (const nickname of ['Ada', 'Bert']) {
    const { connection } = await connectTestClient(port, nickname)
    const { port1, port2 } = new MessageChannel()
    connection._voice_connection!.connect_audio(port2)
    ends.push(port1)
  }
  const heard = once(thread, 'message')
  thread.postMessage(ends, ends)
  // Nothing happens on this thread until all has been said and heard.
  Atomics.wait(isOver, 0, 0, 30_000)
  const [inARow] = await heard
  expect(inARow).toBeGreaterThanOrEqual(50)
})
