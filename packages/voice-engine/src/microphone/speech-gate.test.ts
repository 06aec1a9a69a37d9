/*
 * Drives one gate through frames of 0.02 s, each check going on from the state before.
 */
import { expect, test } from 'vitest'
import { SpeechGate } from './speech-gate.ts'

test('the gate opens with a strong sign, and bears weak ones and short pauses', () => {
  const gate = new SpeechGate()
  const signs = (...values: number[]) => values.map((value) => gate.update(value, 0.02))
  expect(signs(0.69, 0.7, 0.4)).toEqual([false, true, true])
  const pause = Array.from({ length: 19 }, () => 0.39)
  expect(signs(...pause, 0.4, ...pause)).not.toContain(false)
  // NaN passes no comparison, so it is the twentieth silent frame and closes the gate.
  expect(signs(Number.NaN, 0.69)).toEqual([false, false])
})
