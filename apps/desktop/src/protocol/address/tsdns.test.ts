import { once } from 'node:events'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import { queryTsdnsServer } from './tsdns.ts'

let close = () => {}
afterEach(() => {
  vi.useRealTimers()
  close()
})

async function tsdnsServer(serve: (socket: Socket, question: string) => void) {
  const sockets: Socket[] = []
  const server = createServer((socket) => {
    sockets.push(socket)
    socket.on('error', () => {})
    socket.once('data', (question) => serve(socket, question.toString()))
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  close = () => {
    for (const socket of sockets) socket.destroy()
    server.close()
  }
  return { host: '127.0.0.1', port: (server.address() as AddressInfo).port }
}

test.each([
  { when: 'in pieces', reply: ['10.0.0.7', ':4000\r', '\nmore'], answer: '10.0.0.7:4000' },
  { when: 'that it does not know the host', reply: ['404\n'], answer: undefined },
  { when: 'with an empty line', reply: ['\n'], answer: undefined },
  { when: 'without an end', reply: ['x'.repeat(5_000)], answer: undefined },
])('a TSDNS server that answers $when', async ({ reply, answer }) => {
  const server = await tsdnsServer(async (socket, question) => {
    expect(question).toBe('team.example\n')
    for (const piece of reply) await new Promise((written) => socket.write(piece, written))
  })
  expect(await queryTsdnsServer(server, 'team.example')).toBe(answer)
})

test('a TSDNS server that keeps talking without an answer is given up after three seconds', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const asked = Promise.withResolvers<void>()
  const server = await tsdnsServer((socket) => {
    socket.write('.')
    asked.resolve()
  })
  const answered = vi.fn()
  const answer = queryTsdnsServer(server, 'team.example').finally(answered)
  await asked.promise
  await vi.advanceTimersByTimeAsync(2_999)
  expect(answered).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(await answer).toBeUndefined()
})

test('a TSDNS server that is not there is no answer', async () => {
  const server = await tsdnsServer(() => {})
  close()
  expect(await queryTsdnsServer(server, 'team.example')).toBeUndefined()
})
