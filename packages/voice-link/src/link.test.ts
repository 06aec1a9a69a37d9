import { Duplex } from 'node:stream'
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { TLSSocket } from 'node:tls'
import { expect, test, vi } from 'vitest'
import { Frame, frame, openLink } from './link.ts'

function openOne(write: (chunk: Buffer, encoding: string, done: () => void) => void) {
  const stream = new Duplex({ allowHalfOpen: false, read() {}, write })
  const socket = Object.assign(stream, { setNoDelay() {} }) as unknown as TLSSocket
  const closed = vi.fn()
  return {
    socket,
    closed,
    link: openLink(socket, { command() {}, voice() {}, whisper() {}, closed }, () => 1000),
  }
}

test('an end that claims to read, and does not, is cut off before it fills the memory', async () => {
  const { socket, closed, link } = openOne(() => {})
  for (let megabytes = 0; megabytes < 20; megabytes++) {
    link.sendCommand('x'.repeat(1_000_000))
    socket.push(frame(Frame.taken, Buffer.alloc(4, 0xff)))
    await nextTurn()
  }
  expect(closed).toHaveBeenCalledWith('too slow to read')
})

test('whoever is still talking when the other end says goodbye has not lost the connection', async () => {
  const { socket, closed, link } = openOne((_chunk, _encoding, done) => setTimeout(done, 10))
  await nextTurn()
  socket.once('end', () => link.sendCommand('one more'))
  socket.push(null)
  await vi.waitFor(() => expect(closed).toHaveBeenCalled(), 30_000)
  expect(closed).toHaveBeenCalledWith('')
})
