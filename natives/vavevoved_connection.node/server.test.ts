import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { setTimeout as delay, setImmediate as nextTurn } from 'node:timers/promises'
import { createServer, type TLSSocket } from 'node:tls'
import { MessageChannel } from 'node:worker_threads'
import { soon } from '@brondal/shared/testing/soon.ts'
import { connectPort } from '@brondal/threads/port.ts'
import type { HeardFrame, SpokenFrame, VoiceListener, VoiceSender } from '@brondal/voice-engine/messages.ts'
import { createLine } from '@brondal/voice-link/datagrams/line.ts'
import { lineKeys, MOST_BYTES } from '@brondal/voice-link/datagrams/seal.ts'
import { ENCRYPTION, SHARED_WORD } from '@brondal/voice-link/encryption.ts'
import { Frame, frame, openLink } from '@brondal/voice-link/link.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ServerNews } from './messages.ts'
import { openServer } from './server.ts'

/** A connection without a thread: its other end says what the test wants. */
async function connect() {
  const listener = createServer({ ...ENCRYPTION, pskCallback: () => SHARED_WORD }).listen(0, '127.0.0.1')
  onTestFinished(() => void listener.close())
  await once(listener, 'listening')
  const { port } = listener.address() as AddressInfo
  const main = {
    connected: vi.fn(),
    command: vi.fn(),
    voice: vi.fn(),
    voice_heard: vi.fn(),
    measured: vi.fn(),
    silence_changed: vi.fn(),
    disconnected: vi.fn(),
  } satisfies ServerNews
  const server = openServer({ host: '127.0.0.1', port, timeoutMs: 5000 }, main, () => {})
  onTestFinished(() => server.destroy())
  const [socket] = (await once(listener, 'secureConnection')) as [TLSSocket]
  const spoken: Buffer[] = []
  const hear = (body: Buffer) => void spoken.push(body)
  const command = vi.fn()
  const link = openLink(socket, { command, voice: hear, whisper: hear, closed() {} }, () => 65_536)
  onTestFinished(() => link.destroy())
  await soon(() => expect(main.connected).toHaveBeenCalledWith(undefined, '127.0.0.1'))

  /** What somebody says, as servers pass it on. */
  function speak(clientId: number, count: number, text: string, type: number = Frame.voice): void {
    const head = Buffer.of(0, 0, 0, clientId, 4, count >> 8, count & 0xff)
    link.sendVoice(frame(type, head, text))
  }
  /** The audio thread comes to listen and speak. */
  function connectAudio() {
    const { port1, port2 } = new MessageChannel()
    const heard: HeardFrame[] = []
    const left: [clientId: number, line: number][] = []
    const { tell } = connectPort<VoiceSender>(port1, {
      heard: (frame) => void heard.push(frame),
      left: (...leaving) => void left.push(leaving),
      set_speech_size() {},
    } satisfies VoiceListener)
    server.connect_audio(port2)
    return { heard, left, say: (frame: SpokenFrame) => tell.say(frame), closed: once(port1, 'close') }
  }
  return { socket, link, main, server, command, spoken, speak, connectAudio }
}

test('after a sleep, people learn first that what they read now may be old', async () => {
  const { link, main } = await connect()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  link.sendCommand('notifyclientmoved clid=1')
  await soon(() => expect(main.command).toHaveBeenCalled())
  expect(main.silence_changed.mock.calls[0]).toEqual([false, true])
  const [told, read] = [main.silence_changed, main.command].map(({ mock }) => mock.invocationCallOrder[0]!)
  expect(told).toBeLessThan(read!)
})

test('a long list waits at the server for a busy reader, and voice does not', async () => {
  const { link, main, server, speak, connectAudio } = await connect()
  const { heard } = connectAudio()
  const lines = Array.from({ length: 100 }, (_, number) => `clientlist clid=${number} ${'x'.repeat(8000)}`)
  for (const line of lines) link.sendCommand(line)
  await soon(() => expect(main.command).toHaveBeenCalled())
  speak(7, 1, 'excuse me')
  await soon(() => expect(heard).toHaveLength(1))
  expect(link.backlog).toBeGreaterThan(700_000)

  let read = 0
  await soon(() => {
    server.lines_read(main.command.mock.calls.length - read)
    read = main.command.mock.calls.length
    expect(read).toBe(lines.length)
  })
  expect(main.command.mock.calls.flat()).toEqual(lines)
  expect(main.voice_heard.mock.calls).toEqual([[7, false]])
})

test('a server that heeds no window fills neither the memory nor the main thread', async () => {
  const { socket, main } = await connect()
  const line = frame(Frame.command, `clientlist ${'a|'.repeat(30_000)}`)
  for (let count = 0; count < 400; count += 1) socket.write(line)
  await soon(() => expect(main.command).toHaveBeenCalled())
  await delay(500)
  expect(main.command).toHaveBeenCalledOnce()
  expect(socket.writableLength).toBeGreaterThan(0)
})

test('the audio thread knows who has left before the main thread has read of it', async () => {
  const { link, main, server, connectAudio } = await connect()
  link.sendCommand('notifyclientmoved clid=6')
  link.sendCommand('notifyclientleftview clid=7 reasonid=8|clid=8')
  await soon(() => expect(main.command).toHaveBeenCalledTimes(2))
  const late = connectAudio()
  link.sendCommand('notifyclientleftview clid=9')
  await soon(() => expect(late.left).toHaveLength(3))
  expect(late.left).toEqual([
    [7, 2],
    [8, 2],
    [9, 3],
  ])
  server.lines_read(3)
  const later = connectAudio()
  link.sendCommand('notifyclientleftview clid=10')
  await soon(() => expect(later.left).toEqual([[10, 4]]))
  link.destroy()
  await later.closed
  expect(main.disconnected).toHaveBeenCalledOnce()
})

test('each frame carries its people and its count, and speakers are news ten times a second', async () => {
  const { main, server, spoken, speak, connectAudio } = await connect()
  const { heard, say } = connectAudio()
  const data = Buffer.from('hi')
  say({ codec: 5, count: 65_535, data, audience: 'channel' })
  say({ codec: 5, count: 0, data, audience: { clientIds: [7], channelIds: [2] } })
  await soon(() => expect(spoken).toHaveLength(2))
  server.send_voice(data, 4, 'channel')
  server.send_voice(data, 4, 'channel')
  await soon(() => expect(spoken).toHaveLength(4))
  const [speech, whisper, ...ofPage] = spoken
  expect(speech).toEqual(Buffer.of(5, 255, 255, ...data))
  expect(whisper).toEqual(Buffer.of(0, 1, 0, 1, 0, 0, 0, 7, 0, 0, 0, 2, 5, 0, 0, ...data))
  const [first, second] = ofPage.map((body) => body.readUInt16BE(1))
  expect(second).toBe((first! + 1) & 0xffff)

  const since = performance.now()
  for (let count = 0; count < 20; count += 1) speak(7, count, 'hello')
  speak(8, 300, 'psst', Frame.whisper)
  speak(9, 1, '')
  await soon(() => expect(heard).toHaveLength(22))
  expect(heard[20]).toMatchObject({ clientId: 8, codec: 4, count: 300, isWhisper: true })
  expect(Buffer.from(heard[20]!.data).toString()).toBe('psst')
  // Whoever has only ended is not heard.
  const news = main.voice_heard.mock.calls.map(String)
  expect(new Set(news)).toEqual(new Set(['7,false', '8,true']))
  expect(news.length).toBeLessThanOrEqual(2 + (performance.now() - since) / 100)
  expect(main.voice).not.toHaveBeenCalled()
})

test('whoever floods the port of a client finds nobody there, and voice goes on by another one', async () => {
  const { socket, link, connectAudio } = await connect()
  const { heard } = connectAudio()
  const udp = createSocket('udp4').bind(socket.localPort, '127.0.0.1')
  onTestFinished(() => void udp.close())
  let at = 0
  udp.on('message', (_, from) => {
    at = from.port
  })
  link.sendCommand('initserver')
  await soon(() => expect(at).toBeGreaterThan(0))

  const [flooded, forged] = [at, Buffer.alloc(100)]
  // However slowly this machine sends, it is all at once.
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  for (let count = 0; at === flooded; count += 1) {
    udp.send(forged, flooded, '127.0.0.1')
    if (count % 100 === 0) await nextTurn()
  }
  vi.useRealTimers()
  let room = Buffer.alloc(0)
  const line = createLine<null>(
    lineKeys(socket, 'server'),
    {
      room: () => (room = Buffer.alloc(MOST_BYTES)),
      send: (bytes) => udp.send(room, 0, bytes, at, '127.0.0.1'),
      isAmong: () => true,
      stream() {},
      lately: () => [],
    },
    0,
  )
  const whole = frame(Frame.voice, Buffer.of(0, 0, 0, 7, 4, 0, 1), 'hello')
  line.say([{ frame: whole, listeners: null, before: [] }], performance.now())
  await soon(() => expect(heard).toMatchObject([{ clientId: 7, road: 'datagram' }]))
})

test.each([
  { silentMs: 5_000, heard: ['clientdisconnect reasonmsg=bye'] },
  { silentMs: 60_000, heard: [] },
])('after $silentMs ms without a sign of life, the server hears of a goodbye: $heard', async (row) => {
  const { main, server, command } = await connect()
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  vi.advanceTimersByTime(row.silentMs)
  server.leave('bye')
  await soon(() => expect(main.disconnected).toHaveBeenCalled())
  expect(command.mock.calls.map(([line]) => line)).toEqual(row.heard)
})
