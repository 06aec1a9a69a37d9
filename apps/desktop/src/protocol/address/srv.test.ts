import { createSocket, type Socket } from 'node:dgram'
import { Resolver } from 'node:dns/promises'
import { once } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, expect, test } from 'vitest'
import { orderSrvRecords, resolveSrvWithTimeout } from './srv.ts'

const closing: (() => void)[] = []
afterEach(() => {
  for (const close of closing.splice(0)) close()
})

/** A name server on this machine, and a way to ask it. */
async function nameServer(answer: (question: Buffer, reply: (message: Buffer) => void) => void) {
  const socket: Socket = createSocket('udp4')
  socket.on('message', (question, { port, address }) => {
    answer(question, (message) => socket.send(message, port, address))
  })
  socket.bind(0, '127.0.0.1')
  await once(socket, 'listening')
  closing.push(() => socket.close())
  const dns = new Resolver()
  dns.setServers([`127.0.0.1:${socket.address().port}`])
  return dns
}

/** The question with one SRV record behind it: priority 1, weight 2, port 4000. */
function withRecord(question: Buffer, target: number[]): Buffer {
  const questionEnd = question.indexOf(0, 12) + 5
  const message = Buffer.concat([
    question.subarray(0, questionEnd),
    Buffer.of(0xc0, 12, 0, 33, 0, 1, 0, 0, 0, 60, 0, 6 + target.length, 0, 1, 0, 2, 0x0f, 0xa0, ...target),
  ])
  message.writeUInt16BE(0x8180, 2)
  message.writeUInt16BE(1, 6)
  message.writeUInt32BE(0, 8)
  return message
}
const voiceExample = [5, ...Buffer.from('voice'), 7, ...Buffer.from('example'), 0]

test('the records of a name with an umlaut arrive', async () => {
  const dns = await nameServer((question, reply) => reply(withRecord(question, voiceExample)))
  expect(await resolveSrvWithTimeout('_ts3._udp.täst.example', undefined, 30_000, dns)).toMatchObject([
    { name: 'voice.example', port: 4000, priority: 1, weight: 2 },
  ])
})

test.each([
  { when: 'says that the service is not offered', answer: [0] },
  { when: 'answers too late', answer: voiceExample, afterMs: 150 },
  { when: 'never answers' },
  { when: 'is not wanted any more', signal: () => AbortSignal.timeout(50), limitMs: 5_000 },
])('a name server that $when is no answer, in time', async ({ answer, afterMs, signal, limitMs = 100 }) => {
  const dns = await nameServer(async (question, reply) => {
    if (afterMs) await sleep(afterMs)
    if (answer) reply(withRecord(question, answer))
  })
  const start = performance.now()
  expect(await resolveSrvWithTimeout('_ts3._udp.team.example', signal?.(), limitMs, dns)).toBeUndefined()
  expect(performance.now() - start).toBeLessThan(4_000)
  if (afterMs) await sleep(afterMs)
})

test('records are tried by priority, then drawn by weight, those of weight 0 last', () => {
  const record = (name: string, priority: number, weight: number) => ({ name, priority, weight, port: 1 })
  const records = [
    record('backup', 20, 9),
    record('idle', 10, 0),
    record('small', 10, 1),
    record('big', 10, 3),
    record('odd', 10, -5),
  ]
  const order = (draw: number) => orderSrvRecords(records, () => draw).map(({ name }) => name)
  expect(order(0)).toEqual(['small', 'big', 'idle', 'odd', 'backup'])
  expect(order(0.25)).toEqual(['big', 'small', 'idle', 'odd', 'backup'])
  expect(order(0.999)).toEqual(['big', 'small', 'odd', 'idle', 'backup'])
})
