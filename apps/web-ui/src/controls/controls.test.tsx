// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { readSetting } from '../settings/settings.ts'
import { draw, type } from '../testing/draw.tsx'
import { ColorRow, usePersistent } from './controls.tsx'

const TALKING = 'brondal.settings.appearance.talkGlowColor'

beforeEach(() => {
  localStorage.clear()
  // The 50 ms between two stored values pass only when the test advances the clock.
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('a dragged colour is seen at once and stored now and then, the last one in any case', async () => {
  const stored: string[] = []
  function TalkColor() {
    return <ColorRow {...usePersistent(TALKING, (color) => stored.push(color))} label="Farbe" />
  }
  const field = (await draw(<TalkColor />)).querySelector('input')!
  // The clock stands still during these steps, so all three fall into one waiting period and only
  // #000003 gets stored.
  for (const step of ['#000001', '#000002', '#000003']) {
    await type(field, step)
    expect(field.value).toBe(step)
  }
  await act(() => vi.advanceTimersByTimeAsync(50))
  expect(stored).toEqual(['#000003'])

  await type(field, '#000004')
  // The timer for #000004 hasn't run out. Leaving the page has to store the waiting colour at
  // once, or it would be lost.
  await act(async () => window.dispatchEvent(new Event('pagehide')))
  expect([field.value, readSetting(TALKING)]).toEqual(['#000004', '#000004'])
})
