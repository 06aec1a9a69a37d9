import type { Socket } from 'node:net'
import { PassThrough } from 'node:stream'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createWaitingRoom } from './waiting-room.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.clearAllTimers()
  vi.useRealTimers()
})

type Room = ReturnType<typeof createWaitingRoom>
const STRANGERS = Array.from({ length: 6 }, (_, at) => `203.0.113.${at}`)
let lastPort = 0

/** Somebody connects, and speaks so much later. */
function come(
  room: Room,
  remoteAddress: string,
  speaksAfterMs: number,
  begin: (socket: Socket) => void,
): void {
  lastPort += 1
  const place = { remoteAddress, remotePort: lastPort }
  const socket = Object.assign(new PassThrough(), place) as unknown as Socket
  room.enter(socket, () => begin(socket))
  setTimeout(() => socket.write('hello'), speaksAfterMs)
}

test.each([
  {
    when: 'strangers open more and more connections',
    crowd: (room: Room, address: string) => setInterval(come, 5, room, address, 0, () => {}),
  },
  {
    when: 'each stranger is alone, and comes again at once',
    crowd: function comeAgain(room: Room, address: string) {
      come(room, address, 0, (socket) => {
        socket.destroy()
        comeAgain(room, address)
      })
    },
  },
])('two people of a house get in over a slow line while $when', async ({ crowd }) => {
  const room = createWaitingRoom()
  for (const address of STRANGERS) crowd(room, address)
  await vi.advanceTimersByTimeAsync(1000)
  const begin = vi.fn()
  for (let person = 0; person < 2; person += 1) come(room, '192.0.2.1', 400, begin)
  await vi.advanceTimersByTimeAsync(1000)
  expect(begin).toHaveBeenCalledTimes(2)
})
