import { Duplex } from 'node:stream'
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { TLSSocket } from 'node:tls'
import { expect, test, vi } from 'vitest'
import { Frame, frame, openLink } from './link.ts'

test('an end that claims to read, and does not, is cut off before it fills the memory', async () => {
  const socket = Object.assign(new Duplex({ read() {}, write() {} }), { setNoDelay() {} })
  const closed = vi.fn()
  const handlers = { command() {}, voice() {}, whisper() {}, closed }
  const link = openLink(socket as unknown as TLSSocket, handlers, () => 1000)
  for (let megabytes = 0; megabytes < 20; megabytes++) {
    link.sendCommand('x'.repeat(1_000_000))
    socket.push(frame(Frame.taken, Buffer.alloc(4, 0xff)))
    await nextTurn()
  }
  expect(closed).toHaveBeenCalledWith('too slow to read')
})
