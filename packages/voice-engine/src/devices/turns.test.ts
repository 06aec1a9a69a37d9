import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { takeTurns } from './turns.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('once the last one has ended in its turn, nothing keeps the thread alive', async () => {
  const end = takeTurns(() => {
    end()
    return false
  })
  await vi.advanceTimersByTimeAsync(10)
  expect(vi.getTimerCount()).toBe(0)
})
