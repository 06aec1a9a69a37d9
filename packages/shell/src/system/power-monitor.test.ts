/*
 * Checks on a fake clock how a sleep of the computer is told from a busy program.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { powerMonitor, sleptBetween } from './power-monitor.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('tells once that the computer has woken up, and stops looking when nobody listens', () => {
  const woken = vi.fn()
  powerMonitor.on('resume', woken)
  vi.advanceTimersByTime(60_000)
  expect(woken).not.toHaveBeenCalled()

  // Moves the clock without running timers, so the next look comes an hour late.
  vi.setSystemTime(Date.now() + 3_600_000)
  vi.advanceTimersByTime(60_000)
  expect(woken).toHaveBeenCalledTimes(1)

  powerMonitor.off('resume', woken)
  expect(vi.getTimerCount()).toBe(0)
})

test('a program that was busy has not slept', () => {
  // Both are 40,000 - 5,000 = 35,000 ms late. Working 39,000 ms is above half of that, 20 ms is
  // not.
  expect(sleptBetween({ timeMs: 0, workedMs: 0 }, { timeMs: 40_000, workedMs: 39_000 })).toBe(false)
  expect(sleptBetween({ timeMs: 0, workedMs: 0 }, { timeMs: 40_000, workedMs: 20 })).toBe(true)
})
