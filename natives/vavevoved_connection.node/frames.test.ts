import { expect, test } from 'vitest'
import { createFrameCount } from './frames.ts'

test('frames of a page follow each other, and a pause keeps its length', () => {
  let now = 65_530 * 20
  const count = createFrameCount(() => now)
  // Some come late, then several at once.
  const counts = [0, 20, 95, 5, 0, 20, 2000, 20].map((later) => {
    now += later
    return count()
  })
  expect(counts).toEqual([65_530, 65_531, 65_532, 65_533, 65_534, 65_535, 101, 102])
})
