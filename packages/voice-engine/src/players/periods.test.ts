import { expect, test } from 'vitest'
import { leaveOutPeriod, MAX_REPEATED_SAMPLES, repeatPeriod } from './periods.ts'

const FRAME = 960

/** Three sounds of a voice at once, as the sample with that number has them. */
const voice = (hertz: number, at: number) =>
  [1, 2, 5].reduce(
    (sum, tone) => sum + (0.2 / tone) * Math.sin((2 * Math.PI * tone * hertz * at) / 48_000),
    0,
  )

test.each([80, 131, 220, 397])('nobody hears that a voice of %i Hz has a period more or less', (hertz) => {
  const say = (from: number, count: number) =>
    Float32Array.from({ length: count }, (_, at) => voice(hertz, from + at))
  const played: number[] = []

  // One frame is shorter, the next one as it was, and then one is missing for 60 ms.
  const shorter = say(0, FRAME)
  const length = leaveOutPeriod(shorter, 1)
  expect(length).toBeLessThan(FRAME - 100)
  played.push(...shorter.subarray(0, length))
  const samples = new Float32Array(MAX_REPEATED_SAMPLES)
  samples.set(say(FRAME, FRAME))
  played.push(...samples.subarray(0, FRAME))
  for (let end = FRAME, frame = 0; frame < 3; frame += 1) {
    end = repeatPeriod(samples, end, 1)
    expect(end).toBeGreaterThanOrEqual(FRAME)
    played.push(...samples.subarray(0, end))
  }
  played.push(...say(2 * FRAME, FRAME))

  const steps = (all: ArrayLike<number>) =>
    Array.from({ length: all.length - 1 }, (_, at) => Math.abs(all[at + 1]! - all[at]!))
  expect(Math.max(...steps(played))).toBeLessThan(1.3 * Math.max(...steps(say(0, 4800))))
  // And it is as loud all the time.
  const loudest = (all: ArrayLike<number>) => Math.max(...Array.from(all, Math.abs))
  for (let at = 0; at + 600 <= played.length; at += 600) {
    expect(loudest(played.slice(at, at + 600))).toBeGreaterThan(0.85 * loudest(say(0, 4800)))
  }
})

test('a hiss has no period', () => {
  const hiss = Float32Array.from({ length: FRAME }, () => Math.random() - 0.5)
  expect(leaveOutPeriod(hiss, 1)).toBe(FRAME)
  expect(repeatPeriod(hiss, FRAME, 1)).toBe(0)
})
