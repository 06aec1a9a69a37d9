import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { MessageChannel } from 'node:worker_threads'
import { soon } from '@brondal/shared/testing/soon.ts'
import { connectPort } from '@brondal/threads/port.ts'
import type { HeardFrame, VoiceSender } from '@brondal/voice-engine/messages.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startVoiceServer } from './server.ts'
import { connectTestClient } from './testing/test-client.ts'

async function join(port: number, nickname: string) {
  const client = await connectTestClient(port, nickname)
  const { port1, port2 } = new MessageChannel()
  onTestFinished(() => port1.close())
  const heard: HeardFrame[] = []
  const { tell } = connectPort<VoiceSender>(port1, {
    heard: (frame: HeardFrame) => void heard.push(frame),
    left() {},
  })
  client.connection._voice_connection!.connect_audio(port2)
  return { client, heard, say: tell.say }
}

test.each([
  { when: 'the port is free', isTaken: false, road: 'datagram' },
  { when: 'another program has the port', isTaken: true, road: 'stream' },
])('voice goes by $road when $when, each frame once', async ({ isTaken, road }) => {
  const other = createSocket('udp4')
  onTestFinished(() => void other.close())
  // Of other ports, the system may still keep some that programs have connected from.
  const former = await startVoiceServer()
  await former.close()
  other.bind(former.port, '127.0.0.1')
  await once(other, 'listening')
  const log = vi.fn()
  const server = await startVoiceServer({ port: isTaken ? former.port : 0, log })
  onTestFinished(() => server.close())
  const ada = await join(server.port, 'Ada')
  const bert = await join(server.port, 'Bert')

  let count = 0
  // The first words may take the stream, until both ends know that datagrams arrive.
  await soon(() => {
    ada.say({ codec: 4, count: count++, data: Buffer.from('hello'), audience: 'channel' })
    expect(bert.heard.filter((frame) => frame.road === road).length).toBeGreaterThan(5)
  })
  const counts = bert.heard.map((frame) => frame.count)
  expect(new Set(counts).size).toBe(counts.length)
  expect(bert.heard.every(({ clientId }) => clientId === ada.client.id)).toBe(true)
  expect(log.mock.calls.flat().filter((line) => line.includes('UDP'))).toHaveLength(isTaken ? 1 : 0)

  // What people read about a connection counts both roads.
  await soon(async () => {
    await ada.client.ask('getconnectioninfo', { clid: bert.client.id })
    const [info] = await ada.client.hears('notifyconnectioninfo')
    expect(Number(info!.connection_packets_received_speech)).toBeGreaterThan(5)
  })
})
