import { expect, test, vi } from 'vitest'
import { createTurns, oneStep } from './turns.ts'

const pages = vi.hoisted(() => ({ areBehind: false }))
vi.mock('../windows/broadcast.ts', () => ({ arePagesBehind: () => pages.areBehind }))

function* slowWork(done: string[], steps: number) {
  for (let step = 0; step < steps; step++) {
    const until = performance.now() + 2
    while (performance.now() < until);
    yield
  }
  done.push('slow')
}

test('others have their turn while something takes long, and what comes after it waits', async () => {
  const turns = createTurns()
  const done: string[] = []
  turns.add(oneStep(() => done.push('first')))
  expect(done).toEqual(['first'])
  turns.add(slowWork(done, 20))
  turns.add(oneStep(() => done.push('last')))
  setImmediate(() => done.push('somebody else'))
  while (!done.includes('last')) await new Promise(setImmediate)
  expect(done).toEqual(['first', 'somebody else', 'slow', 'last'])

  turns.add(slowWork(done, 20))
  turns.add(oneStep(() => turns.stop()))
  turns.stop()
  turns.add(oneStep(() => done.push('next')))
  expect(done.slice(4)).toEqual(['next'])
})

test('while pages are behind, the next work waits, but what is done counts at once', async () => {
  const turns = createTurns()
  const done: string[] = []
  pages.areBehind = true
  turns.add(
    oneStep(() => done.push('first')),
    () => done.push('counted'),
  )
  turns.add(oneStep(() => done.push('next')))
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(done).toEqual(['first', 'counted'])
  pages.areBehind = false
  await expect.poll(() => done).toEqual(['first', 'counted', 'next'])
})
