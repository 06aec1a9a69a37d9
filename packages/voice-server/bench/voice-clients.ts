import { createSocket } from 'node:dgram'
import { createHistogram } from 'node:perf_hooks'
import { setTimeout as delay } from 'node:timers/promises'
import { isMainThread, parentPort, workerData } from 'node:worker_threads'
import { framesIn } from '@brondal/voice-link/datagrams/frames.ts'
import { createLateness } from '@brondal/voice-link/datagrams/lateness.ts'
import { createLine, createMemory, LOOK_EVERY_MS } from '@brondal/voice-link/datagrams/line.ts'
import { Kind, type LineKeys, MOST_BYTES } from '@brondal/voice-link/datagrams/seal.ts'
import { Frame, frame } from '@brondal/voice-link/link.ts'

export type Task = {
  port: number
  firstId: number
  clients: number
  talks: boolean
  /** They talk before the measurement begins. */
  settleSeconds: number
  seconds: number
}

const FRAME_MS = 20
const FRAME_BYTES = 160

/** Nobody has to log in for these. */
export function keysOf(id: number, end: 'client' | 'server'): LineKeys {
  const name = Buffer.alloc(8)
  name.writeUInt32BE(id)
  const [there, back] = [Buffer.alloc(32, id & 0xff), Buffer.alloc(32, ~id & 0xff)]
  return end === 'client'
    ? { id: name, sealKey: there, openKey: back }
    : { id: name, sealKey: back, openKey: there }
}

/** Some of the clients of the measurement, in a thread of their own. It reports the delays in microseconds. */
async function run({ port, firstId, clients, talks, settleSeconds, seconds }: Task): Promise<void> {
  const delays = createHistogram()
  /** The same clock in every thread. */
  const now = () => Number(process.hrtime.bigint()) / 1e6
  let countsFrom = Number.POSITIVE_INFINITY
  const note = (dueAt: number) => {
    if (dueAt >= countsFrom) delays.record(Math.max(1, Math.round((now() - dueAt) * 1000)))
  }

  const crowd = Array.from({ length: clients }, (_, at) => openClient(firstId + at, port, note))
  const knocking = setInterval(() => {
    for (const { line } of crowd) line.look(performance.now())
  }, LOOK_EVERY_MS)
  // The server may still be opening its port.
  for (const { line } of crowd) line.tryAgain(performance.now())
  await delay(500)
  parentPort!.postMessage('ready')
  parentPort!.once('message', async () => {
    countsFrom = now() + settleSeconds * 1000
    const end = countsFrom + seconds * 1000
    if (talks) {
      // People do not speak in step, so each has its own place within the 20 ms of a frame.
      await Promise.all(crowd.map(({ talk }, at) => talk(now() + (at * FRAME_MS) / clients, end, now)))
    } else if (clients === 0) {
      // Whatever comes late here is the machine's own delay.
      for (let dueAt = now(); dueAt < end; note(dueAt)) {
        dueAt = now() + 2
        await delay(2)
      }
    } else await delay(end - now())
    await delay(500)
    clearInterval(knocking)
    for (const { socket } of crowd) socket.close()
    parentPort!.postMessage(delays)
  })
}

function openClient(id: number, port: number, note: (dueAt: number) => void) {
  const socket = createSocket({ type: 'udp4', lookup: (address, _, found) => found(null, address, 4) })
  const heard = new Map<number, ReturnType<typeof createLateness>>()
  const remember = createMemory<null>()
  let room: Buffer
  const line = createLine<null>(
    keysOf(id, 'client'),
    {
      room: () => (room = Buffer.allocUnsafe(MOST_BYTES)),
      send: (bytes) => socket.send(room, 0, bytes, port, '127.0.0.1'),
      isAmong: () => true,
      stream() {},
      lately: () => [],
    },
    performance.now(),
  )
  socket.on('message', (datagram) => {
    const opened = line.receive(datagram, performance.now())
    if (opened?.kind === Kind.word) line.send(Kind.wordBack, opened.body)
    if (opened?.kind !== Kind.voice) return
    for (const { body } of framesIn(opened.body)) {
      const speaker = body.readUInt32BE()
      const latenessOf = heard.get(speaker) ?? createLateness()
      heard.set(speaker, latenessOf)
      if (latenessOf(body.readUInt16BE(5), performance.now()) !== undefined) note(body.readDoubleBE(7))
    }
  })

  async function talk(start: number, end: number, now: () => number): Promise<void> {
    for (let count = 0; start + count * FRAME_MS < end; count += 1) {
      await delay(Math.max(0, start + count * FRAME_MS - now()))
      const voice = Buffer.alloc(3 + FRAME_BYTES)
      voice.writeUInt16BE(count, 1)
      voice.writeDoubleBE(now(), 3)
      line.say([remember(frame(Frame.voice, voice), null, performance.now())], performance.now())
    }
  }
  return { socket, line, talk }
}

if (!isMainThread) await run(workerData)
