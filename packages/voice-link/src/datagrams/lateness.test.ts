import { expect, test } from 'vitest'
import { createLateness } from './lateness.ts'

type Came = [count: number, atMs: number]
const steadily = (count: number, atMs: number, frames: number, stepMs = 20): Came[] =>
  Array.from({ length: frames }, (_, at) => [(count + at) & 0xffff, atMs + at * stepMs])
const hour = 3_600_000

test.each<{ when: string; before: Came[]; after: Came[]; heard: number[] }>([
  {
    when: 'it comes by both roads, and the counts begin again',
    before: steadily(65_530, 0, 8),
    after: [
      [1, 150],
      [2, 160],
      [65_535, 165],
      [2, 170],
      [3, 180],
    ],
    heard: [2, 3],
  },
  {
    when: 'a dead spell of the stream ends',
    before: steadily(0, 0, 50),
    after: [...steadily(50, 11_000, 500, 0.5), ...steadily(550, 11_250, 3)],
    // The last half second of what had waited.
    heard: Array.from({ length: 553 - 537 }, (_, at) => 537 + at),
  },
  {
    when: 'somebody is silent for hours, and the clocks differ',
    before: steadily(0, 0, 50),
    after: steadily((2 * hour) / 20, 2 * hour + 5000, 3),
    heard: [32_320, 32_321, 32_322].map((count) => ((2 * hour) / 20 - 360_000 + count) & 0xffff),
  },
])('a frame counts once and in time when $when', ({ before, after, heard }) => {
  const latenessOf = createLateness()
  for (const came of before) latenessOf(...came)
  expect(after.filter((came) => latenessOf(...came) !== undefined).map(([count]) => count)).toEqual(heard)
})

test('whoever counts anew is heard again before long', () => {
  const latenessOf = createLateness()
  for (const came of steadily(1000, 0, 50)) latenessOf(...came)
  const heard = steadily(100, 1000, 50).filter((came) => latenessOf(...came) !== undefined)
  expect(heard.length).toBeGreaterThan(35)
})
