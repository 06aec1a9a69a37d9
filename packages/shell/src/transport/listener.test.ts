import { once } from 'node:events'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { createCodec } from './codec.ts'
import { type Listener, openListener } from './listener.ts'
import { createOutbox, welcomePage } from './page-link.ts'
import { PIECE_BYTES } from './pieces.ts'

const { encode } = createCodec()
const received = vi.fn((_message: object) => true)
const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
let listener: Listener

beforeAll(async () => {
  const page = { outbox: createOutbox(), receive: received }
  listener = await openListener({
    request: (_request, response) => response.end('page'),
    windowStart: (window, isOurs, _request, response) => response.end(`${window} ${isOurs}`),
    connection: (socket) => welcomePage(socket, (ticket) => (ticket === 'right' ? page : undefined)),
  })
})
afterAll(() => {
  listener.close()
  warn.mockRestore()
})

const secret = () => `${listener.cookie.name}=${listener.cookie.value}`
const own = 'http://page.app.brondal.localhost'

test.each([
  { who: 'our Chromium', cookie: secret, status: 200 },
  { who: 'a program that knows nothing', cookie: () => '', status: 403 },
  {
    who: 'a program that guesses',
    cookie: () => `shell=${'x'.repeat(listener.cookie.value.length)}`,
    status: 403,
  },
])('$who gets $status for a page', async ({ cookie, status }) => {
  const answer = await fetch(`http://127.0.0.1:${listener.port}/`, { headers: { cookie: cookie() } })
  expect(answer.status).toBe(status)
})

function connect(origin: string, cookie: string): WebSocket {
  return new WebSocket(`ws://127.0.0.1:${listener.port}/`, { origin, headers: { cookie } })
}

test.each([
  { who: 'a program without the secret', origin: own, cookie: () => 'shell=x' },
  { who: 'a foreign page in our Chromium', origin: 'http://example.org', cookie: secret },
  { who: 'a page with a similar name', origin: 'http://evilbrondal.localhost', cookie: secret },
])('$who gets no connection', async ({ origin, cookie }) => {
  const [error] = await once(connect(origin, cookie()), 'error')
  expect(error.message).toBe('socket hang up')
})

const hello = Buffer.concat(encode({ hello: 'right' }))

/** Announces more than it brings. */
function beginningOfFrame(length: number, headLength: number): Buffer {
  const piece = Buffer.alloc(100)
  piece.writeUInt32BE(length, 0)
  piece.writeUInt32BE(headLength, 4)
  return piece
}

test.each([
  { what: 'a wrong ticket', frames: [Buffer.concat(encode({ hello: 'wrong' }))] },
  { what: 'a request before the ticket', frames: [Buffer.concat(encode({ ask: 1, name: 'x', args: [] }))] },
  { what: 'a message without arguments', frames: [hello, Buffer.concat(encode({ tell: 'x' }))] },
  { what: 'a note about nothing', frames: [hello, Buffer.concat(encode({ note: null }))] },
  { what: 'noise', frames: [hello, Buffer.from('noise and nothing else')] },
  { what: 'less than a frame has', frames: [hello, Buffer.from([1])] },
  { what: 'too much at once', frames: [hello, Buffer.alloc(PIECE_BYTES + 1)] },
  { what: 'the beginning of an endless frame', frames: [hello, beginningOfFrame(2 ** 32 - 1, 10)] },
  { what: 'more text than we would read at once', frames: [hello, beginningOfFrame(2 ** 29, 2 ** 28)] },
  { what: 'a long frame before the ticket', frames: [beginningOfFrame(2 ** 29, 10)] },
])('$what ends the connection and nothing else', async ({ frames }) => {
  received.mockClear()
  const socket = connect(own, secret())
  await once(socket, 'open')
  for (const frame of frames) socket.send(frame)
  await once(socket, 'close')
  expect(received).not.toHaveBeenCalled()
})

test('a long frame arrives whole, between short ones', async () => {
  const socket = connect(own, secret())
  await once(socket, 'open')
  const long = Buffer.alloc(2.5 * PIECE_BYTES, 'long ')
  const frame = Buffer.concat(encode({ tell: 'long', args: [long] }))
  socket.send(hello)
  for (let start = 0; start < frame.length; start += PIECE_BYTES)
    socket.send(frame.subarray(start, start + PIECE_BYTES))
  socket.send(Buffer.concat(encode({ tell: 'short', args: [] })))
  await soon(() => expect(received).toHaveBeenCalledTimes(2))
  const [[first], [second]] = received.mock.calls as unknown as [[{ args: [Buffer] }], [object]]
  expect(long.equals(first.args[0])).toBe(true)
  expect(second).toEqual({ tell: 'short', args: [] })
  socket.terminate()
})
