import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPace } from './pace.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a picture that begins later takes nothing from one that was there before', () => {
  const bytesPerSecond = 1000
  const places = [1, 2]
  const pace = createPace(() => bytesPerSecond, new Map(places.map((ssrc) => [ssrc, bytesPerSecond])))
  let sent: number[] = []
  const pass = (ssrc: number) =>
    pace.pass(ssrc, 100, performance.now(), () => {
      sent.push(ssrc)
      pace.sent(100, performance.now())
    })
  for (let count = 0; count < 100; count += 1) pass(1)
  vi.advanceTimersByTime(11_000)
  sent = []
  for (let count = 0; count < 40; count += 1) for (const ssrc of places) pass(ssrc)
  vi.advanceTimersByTime(4_000)
  const share = sent.filter((ssrc) => ssrc === 1).length / sent.length
  expect(share).toBeCloseTo(0.5, 1)
})
