import { Duplex } from 'node:stream'
import { expect, test, vi } from 'vitest'
import { paceSocket } from './pace.ts'

test('a server that tells too much has to wait, and one that is gone leaves no timer behind', () => {
  vi.useFakeTimers()
  const socket = new Duplex({ read() {}, write() {} }).resume()
  const pay = paceSocket(socket as Parameters<typeof paceSocket>[0])
  const isReadAfter = (ms: number) => {
    vi.advanceTimersByTime(ms)
    return !socket.isPaused()
  }
  pay(1_000)
  expect(isReadAfter(0)).toBe(true)
  // A list of thousands of people is only read in pieces.
  pay(8_000_000)
  expect([isReadAfter(0), isReadAfter(1)]).toEqual([false, true])
  pay(100_000_000)
  expect([isReadAfter(5_000), isReadAfter(10_000)]).toEqual([false, true])

  pay(100_000_000)
  socket.emit('close')
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})
