import { duplexPair } from 'node:stream'
import { setTimeout as delay } from 'node:timers/promises'
import { createCodec } from '@brondal/shell/transport/codec.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { connectPipe, type PipeLimits } from './pipe.ts'

const WORK_MS = 2

type Clerk = {
  write(word: unknown): void
  read(): Promise<unknown[]>
  fail(): Promise<void>
  work(): void
}

function hireClerk(limits?: PipeLimits) {
  const [near, far] = duplexPair()
  onTestFinished(() => {
    near.destroy()
    far.destroy()
  })
  const words: unknown[] = []
  const work = vi.fn(() => {
    const since = process.threadCpuUsage()
    while (process.threadCpuUsage(since).user < WORK_MS * 1000);
  })
  const listener: Clerk = {
    write: (word) => void words.push(word),
    read: async () => words,
    fail: () => Promise.reject(Object.assign(new RangeError('out of paper'), { key: 'paper' })),
    work,
  }
  connectPipe(far, listener, limits)
  return { clerk: connectPipe<Clerk>(near), near, words, work }
}

test('calls keep their order and the values that they had, and failures come back', async () => {
  const { clerk } = hireClerk()
  const place = { x: 1, range: Number.POSITIVE_INFINITY }
  clerk.tell.write(place)
  place.x = 2
  clerk.tell.write(place)
  expect(await clerk.ask.read()).toEqual([
    { x: 1, range: Number.POSITIVE_INFINITY },
    { x: 2, range: Number.POSITIVE_INFINITY },
  ])
  await expect(clerk.ask.fail()).rejects.toMatchObject({ message: 'out of paper', key: 'paper' })
})

test('what cannot be sent fails alone, and nobody waits for whoever has gone', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const { clerk, near } = hireClerk({ mostBytes: 1000 })
  const small = hireClerk().clerk
  small.tell.write('one')
  small.tell.write(new Map())
  small.tell.write('x'.repeat(100_000))
  expect(await small.ask.read()).toEqual(['one'])

  // The clerk takes less than we would send.
  clerk.tell.write('x'.repeat(2000))
  await expect(clerk.ask.read()).rejects.toThrow('has ended')
  expect(near.destroyed).toBe(true)
})

const { encode } = createCodec()
const frame = (value: unknown) => Buffer.concat(encode(value))

test.each([
  { what: 'names of what all objects have', sent: frame([{ name: 'constructor', values: [], question: 1 }]) },
  { what: 'calls without a form', sent: frame([null, 5, { name: 'write' }, { answered: 'x' }]) },
  { what: 'noise', sent: Buffer.alloc(64, 7) },
  { what: 'half a frame', sent: frame([{ name: 'write', values: ['x'.repeat(100)] }]).subarray(0, 50) },
  { what: 'a frame without an end', sent: Buffer.from([255, 255, 255, 255, 0, 0, 0, 9]) },
])('a stranger who sends $what harms nobody', async ({ sent }) => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const { near, words } = hireClerk()
  near.write(sent)
  await delay(20)
  expect(words).toEqual([])
  warn.mockRestore()
})

test('a flood gets a tenth of the time', async () => {
  const { clerk, work } = hireClerk({ mostOfTime: 0.1 })
  const since = performance.now()
  for (let count = 0; count < 300; count += 1) {
    clerk.tell.work()
    if (count % 3 === 0) await new Promise(setImmediate)
  }
  await delay(400)
  // A little of it is done at once.
  const mostCalls = (30 + (performance.now() - since) / 10) / WORK_MS
  expect(work.mock.calls.length).toBeLessThan(mostCalls)
  await vi.waitFor(() => expect(work.mock.calls.length).toBeGreaterThan(5), 10_000)
})
