import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reach } from './reach.ts'

const network = vi.hoisted(() => ({ lookup: vi.fn(), connect: vi.fn() }))
vi.mock('node:dns/promises', () => ({ lookup: network.lookup }))
vi.mock('node:net', () => ({ connect: network.connect }))

type Answer = { after: number; error?: Error }
const DEAD: Answer = { after: 60_000 }
const refusal = (after: number): Answer => ({ after, error: new Error(`refused after ${after}`) })

/** The sockets that are neither closed nor have failed. */
let open: Set<string>

beforeEach(() => {
  vi.useFakeTimers()
  open = new Set()
})
afterEach(() => {
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})

/** Looks for a host whose addresses answer like that, and tells what came of it and when. */
async function search(answers: Answer[], signal = new AbortController().signal) {
  network.lookup.mockResolvedValue(answers.map((_, place) => ({ address: `address ${place}` })))
  network.connect.mockImplementation((_: number, address: string) => {
    const { after, error } = answers[Number(address.at(-1))]!
    const timer = setTimeout(() => {
      if (error) open.delete(address)
      socket.emit(error ? 'error' : 'connect', error)
    }, after)
    const destroy = () => {
      clearTimeout(timer)
      open.delete(address)
    }
    const socket = Object.assign(new EventEmitter(), { destroy })
    open.add(address)
    return socket
  })
  const began = Date.now()
  const outcome = reach('server', 1, signal).then(
    () => [...open, Date.now() - began],
    (error) => [...open, error.message, Date.now() - began],
  )
  await vi.advanceTimersByTimeAsync(10_000)
  return outcome
}

test.each([
  { when: 'the line is slow, and the next leads nowhere', answers: [{ after: 900 }, DEAD], is: 0, at: 900 },
  { when: 'the first leads nowhere', answers: [DEAD, { after: 100 }], is: 1, at: 350 },
  { when: 'the first refuses', answers: [refusal(10), { after: 100 }], is: 1, at: 110 },
])('one address stays when $when', async ({ answers, is, at }) => {
  expect(await search(answers)).toEqual([`address ${is}`, at])
})

test('a host that refuses everywhere says so, and whoever gives up leaves nothing open', async () => {
  expect(await search([refusal(10), refusal(300)])).toEqual(['refused after 10', 310])
  const giveUp = new AbortController()
  setTimeout(() => giveUp.abort(new Error('too late')), 1000)
  expect(await search([DEAD, DEAD], giveUp.signal)).toEqual(['too late', 1000])
})
