import { Duplex } from 'node:stream'
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { TLSSocket } from 'node:tls'
import { expect, onTestFinished, test, vi } from 'vitest'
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

test.each([
  { when: 'nothing comes', comesBeside: false, lastsMs: 30_000 },
  { when: 'datagrams still come', comesBeside: true, lastsMs: 120_000 },
])('a silent stream counts as lost when $when for too long', async ({ comesBeside, lastsMs }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { closed, link } = openOne(() => {})
  for (let atMs = 0; atMs < lastsMs; atMs += 5000) {
    await vi.advanceTimersByTimeAsync(5000)
    if (comesBeside) link.heardBeside()
  }
  expect(closed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(6000)
  expect(closed).toHaveBeenCalledWith('idle timeout')
})

test('whoever is still talking when the other end says goodbye has not lost the connection', async () => {
  const { socket, closed, link } = openOne((_chunk, _encoding, done) => setTimeout(done, 10))
  await nextTurn()
  socket.once('end', () => link.sendCommand('one more'))
  socket.push(null)
  await vi.waitFor(() => expect(closed).toHaveBeenCalled(), 30_000)
  expect(closed).toHaveBeenCalledWith('')
})
