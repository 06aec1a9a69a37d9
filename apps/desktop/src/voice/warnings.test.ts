import { expect, onTestFinished, test, vi } from 'vitest'
import { listeners } from '../connections/handlers.ts'
import { createVoiceWarnings } from './warnings.ts'

test('people are told once a minute that their microphone does not open', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const told: string[] = []
  const session = { service: { pushEvent: (text: string) => told.push(text) } }
  let isLive = true
  const { microphoneFailed } = createVoiceWarnings({
    service: { servedSession: () => session },
    controller: {
      onRecordingFull: listeners(),
      isSendEnabled: () => true,
      isCaptureLive: () => isLive,
    },
  } as unknown as Parameters<typeof createVoiceWarnings>[0])
  async function fail() {
    microphoneFailed('There is no recorder device.')
    await vi.advanceTimersByTimeAsync(2000)
    return told.length
  }

  // It was only slow.
  expect(await fail()).toBe(0)
  expect(warn).not.toHaveBeenCalled()
  isLive = false
  expect([await fail(), await fail()]).toEqual([1, 1])
  expect(told[0]).toContain('Niemand hört dich')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await fail()).toBe(2)
})
