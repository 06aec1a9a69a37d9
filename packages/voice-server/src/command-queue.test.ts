import { expect, test } from 'vitest'
import { createCommandQueue, createTurns } from './command-queue.ts'

test('whoever comes alone does not wait for a crowd, and nobody of the crowd for all that another wants', async () => {
  const turn = createTurns()
  const answered: string[] = []
  const ask = (crowd: string, name: string, lines: number) => {
    const work = async () => {
      answered.push(name)
      const until = performance.now() + 2
      while (performance.now() < until);
    }
    const queue = createCommandQueue(
      work,
      async () => {},
      () => turn(crowd),
    )
    for (let count = 0; count < lines; count += 1) queue.add('')
    return queue.finish()
  }
  const crowd = Array.from({ length: 48 }, (_, at) => ask('school', `Eve ${at}`, 5))
  const neighbour = ask('school', 'Bob', 1)
  await ask('home', 'Ada', 1)
  expect(answered.length).toBeLessThan(5)
  await neighbour
  expect(answered.length).toBeLessThan(55)
  await Promise.all(crowd)
  expect(answered).toHaveLength(48 * 5 + 2)
})
