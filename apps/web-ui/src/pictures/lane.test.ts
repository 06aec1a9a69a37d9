import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { lane } from './lane.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  { what: 'what people wait for', restsFor: 0, takesMs: 2000, begunAt: [0, 2, 4, 6, 8] },
  { what: 'a few that nobody has asked for', restsFor: 9, takesMs: 500, begunAt: [0, 0.5, 1, 1.5, 2] },
  { what: 'a flood of them', restsFor: 9, takesMs: 2000, begunAt: [0, 2, 10, 30, 50] },
])('$what: one after the other, at $begunAt s', async ({ restsFor, takesMs, begunAt }) => {
  const start = performance.now()
  const begun: number[] = []
  const inTurn = lane({ restsFor })
  for (const _ of begunAt)
    inTurn(async () => {
      begun.push((performance.now() - start) / 1000)
      await new Promise((resolve) => setTimeout(resolve, takesMs))
      throw new Error('no picture')
    }).catch(() => {})
  await vi.advanceTimersByTimeAsync(60_000)
  expect(begun.map((seconds) => Math.round(seconds * 10) / 10)).toEqual(begunAt)
})
