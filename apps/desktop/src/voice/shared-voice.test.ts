/*
 * Checks when a failed opening of the engine is tried again: not at once for an unforced call, but
 * at once for a forced one, and for both after the wait. Fake timers carry that wait.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { shutdown } from './controller/lifecycle.ts'
import { ensureSharedNativeVoice } from './shared-voice.ts'
import { openTestVoice } from './testing.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})

test('an engine that does not open is left alone for a while, unless somebody needs it', async () => {
  const { voice, engine } = await openTestVoice()
  const { controller } = voice
  await shutdown(controller)
  const initialize = vi.spyOn(engine, 'initialize').mockRejectedValueOnce(new Error('no memory'))
  // The second call joins the opening that the first has begun, as the wait is not checked while
  // one runs. Hence a single initialize for both.
  const both = [ensureSharedNativeVoice(voice), ensureSharedNativeVoice(voice, { force: false })]
  expect(await Promise.all(both)).toEqual([null, null])
  expect(await ensureSharedNativeVoice(voice, { force: false })).toBeNull()
  expect(initialize).toHaveBeenCalledTimes(1)

  expect(await ensureSharedNativeVoice(voice)).toBe(controller)
  await shutdown(controller)
  initialize.mockRejectedValueOnce(new Error('no memory'))
  await ensureSharedNativeVoice(voice)
  // Exactly 2500 ms is enough, because a call is refused only while less than that has passed.
  vi.advanceTimersByTime(2500)
  expect(await ensureSharedNativeVoice(voice, { force: false })).toBe(controller)
})
