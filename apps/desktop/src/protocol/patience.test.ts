import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPatience } from './patience.ts'

// Node's own promises know no other clock.
vi.mock('node:timers/promises', () => ({
  setTimeout: (ms: number, _: undefined, { signal }: { signal: AbortSignal }) =>
    new Promise<void>((resolve, reject) => {
      const timer = setTimeout(resolve, ms)
      signal.addEventListener('abort', () => {
        clearTimeout(timer)
        reject(signal.reason)
      })
    }),
}))
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const flooding = Object.assign(new Error('flooding'), { id: 524 })

/** A server that counts as ours does, on a line of 20 ms. */
function openServer({ perSecond = 25, refusesAbove = 150, bansAbove = 300 } = {}) {
  const ending = new AbortController()
  const ask = createPatience(ending.signal)
  const done: string[] = []
  let points = 0
  let countedAt = performance.now()
  function answer(command: string, price: number) {
    points = Math.max(0, points - ((performance.now() - countedAt) / 1000) * perSecond) + price
    countedAt = performance.now()
    if (points > bansAbove) ending.abort(new Error('banned'))
    if (points > refusesAbove) throw flooding
    done.push(command)
  }
  return {
    done,
    ending,
    tell: (name: string, price: number, text = '', patienceMs = 40_000, isQuestion = false) =>
      ask(name, { patienceMs, isQuestion }, async () => {
        await new Promise((resolve) => setTimeout(resolve, 20))
        answer(name + text, price)
      }),
  }
}

type Press = {
  when: string
  names: string[]
  count: number
  price: number
  limits?: Parameters<typeof openServer>[0]
  endsIn: number
  saidIn: number
}

const THREE_KINDS = ['clientkick', 'banclient', 'channelcreate']
const one = (name: string, count: number, price: number) => ({ names: [name], count, price })

test.each<Press>([
  { when: 'they delete 200 files', ...one('ftdeletefile', 200, 3), endsIn: 40, saidIn: 1 },
  { when: 'they add an album', ...one('playlistsongadd', 100, 10), endsIn: 60, saidIn: 1 },
  { when: 'they do much of everything', names: THREE_KINDS, count: 30, price: 10, endsIn: 180, saidIn: 2 },
  {
    when: 'a server is stricter',
    limits: { perSecond: 5, refusesAbove: 50, bansAbove: 100 },
    ...one('servergroupaddclient', 60, 5),
    endsIn: 300,
    saidIn: 10,
  },
])('all is done in its order, and people chat meanwhile, when $when', async (press) => {
  const { names, count, price, limits, endsIn, saidIn } = press
  const { tell, done } = openServer(limits)
  const numbers = Array.from({ length: count }, (_, index) => ` ${index}`)
  const all = names.flatMap((name) => numbers.map((number) => tell(name, price, number)))
  const saidAfterMs: number[] = []
  for (let second = 0; second < endsIn; second += 3) {
    await vi.advanceTimersByTimeAsync(3_000)
    const from = performance.now()
    void tell('sendtextmessage', 5).then(() => saidAfterMs.push(performance.now() - from))
  }
  await Promise.all(all)
  for (const name of names) {
    const those = done.filter((command) => command.startsWith(name))
    expect(those).toEqual(numbers.map((number) => name + number))
  }
  expect(Math.max(...saidAfterMs)).toBeLessThan(saidIn * 1_000)
})

test('questions go at once, and in turn when the server has had enough', async () => {
  const { tell, done } = openServer()
  const askMany = () => Array.from({ length: 40 }, () => tell('clientinfo', 3, '', 5_000, true))
  await Promise.all([...askMany(), vi.advanceTimersByTimeAsync(20)])
  const more = askMany()
  await vi.advanceTimersByTimeAsync(20_000)
  await Promise.all(more)
  expect(done).toHaveLength(80)
})

test('what is wanted for a moment only goes again within that', async () => {
  const { tell, done } = openServer({ refusesAbove: 10 })
  for (let count = 0; count < 6; count++) void tell('getconnectioninfo', 2, '', 2_000, true)
  await vi.advanceTimersByTimeAsync(2_100)
  expect(done).toHaveLength(6)
})

test('what nobody wants any more is refused, and nothing outlasts the connection', async () => {
  const { tell, done, ending } = openServer({ perSecond: 0, refusesAbove: 5 })
  await Promise.all([tell('clientupdate', 5), vi.advanceTimersByTimeAsync(20)])
  const late = expect(tell('clientmove', 3, '', 5_000)).rejects.toMatchObject({ id: 524 })
  await vi.advanceTimersByTimeAsync(10_000)
  await late
  const waiting = ['1', '2', '3'].map((text) => expect(tell('clientupdate', 3, text)).rejects.toThrow('left'))
  await vi.advanceTimersByTimeAsync(100)
  ending.abort(new Error('left'))
  await Promise.all([...waiting, vi.advanceTimersByTimeAsync(20)])
  expect(done).toEqual(['clientupdate'])
  expect(vi.getTimerCount()).toBe(0)
})

test('while something goes again, nothing overtakes its like', async () => {
  const ask = createPatience(new AbortController().signal)
  void ask('playlistsongadd', { patienceMs: 40_000 }, () => Promise.reject(flooding))
  await vi.advanceTimersByTimeAsync(20)
  const send = vi.fn(() => new Promise<never>(() => {}))
  for (const _ of ['muted', 'heard']) void ask('clientupdate', { patienceMs: 40_000 }, send)
  expect(send).toHaveBeenCalledTimes(1)
})

test('what goes again is read before all that people say later, also when the next line got through', async () => {
  const ask = createPatience(new AbortController().signal)
  const read: string[] = []
  const say = (line: string, answer = async () => {}) =>
    ask('sendtextmessage', { patienceMs: 40_000 }, async () => {
      await answer()
      read.push(line)
    })
  void say('first', vi.fn().mockRejectedValueOnce(flooding))
  void say('second', () => new Promise((resolve) => setTimeout(resolve, 20)))
  await vi.advanceTimersByTimeAsync(10)
  void say('third')
  await vi.advanceTimersByTimeAsync(1_000)
  expect(read).toEqual(['second', 'first', 'third'])
})

test('a few go at once, and what a server never answers holds up the next ones for a moment only', async () => {
  const ask = createPatience(new AbortController().signal)
  const send = vi.fn(() => new Promise<never>(() => {}))
  for (let count = 0; count < 12; count++) void ask('clientupdate', { patienceMs: 5_000 }, send)
  expect(send).toHaveBeenCalledTimes(8)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(send).toHaveBeenCalledTimes(12)
})
