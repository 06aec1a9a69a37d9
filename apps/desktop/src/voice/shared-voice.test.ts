import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createSharedVoice } from './shared-voice.ts'
import type { Speaking } from './speaking.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  vi.useFakeTimers()
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('an engine that does not open is left alone for a while, unless somebody needs it', async () => {
  const initialize = vi.fn(async () => {})
  const controller = { initialize, isInitialized: () => false, applySettings() {} }
  const shared = createSharedVoice({ controller } as unknown as Speaking)
  initialize.mockRejectedValueOnce(new Error('no memory'))
  const both = [shared.ensureSharedNativeVoice(), shared.ensureSharedNativeVoice({ force: false })]
  expect(await Promise.all(both)).toEqual([null, null])
  expect(await shared.ensureSharedNativeVoice({ force: false })).toBeNull()
  expect(initialize).toHaveBeenCalledTimes(1)

  expect(await shared.ensureSharedNativeVoice()).toBe(controller)
  initialize.mockRejectedValueOnce(new Error('no memory'))
  await shared.ensureSharedNativeVoice()
  vi.advanceTimersByTime(2500)
  expect(await shared.ensureSharedNativeVoice({ force: false })).toBe(controller)
})
