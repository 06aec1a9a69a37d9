import { expect, onTestFinished, test, vi } from 'vitest'
import type { Voice } from './contract.ts'
import { createMediaRecovery } from './media-recovery.ts'

test('after a screen share the devices are looked after for five seconds, from the last call on', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(console, 'warn').mockReturnValue()
  const openChosenDevices = vi.fn(async () => {
    if (openChosenDevices.mock.calls.length === 2) throw new Error('busy')
  })
  const service = { openChosenDevices, syncNativeSend: async () => {}, getSharedNativeVoice: () => ({}) }
  const { recoverCaptureAfterMedia } = createMediaRecovery({ service } as unknown as Voice)
  await recoverCaptureAfterMedia()
  await vi.advanceTimersByTimeAsync(100)
  await recoverCaptureAfterMedia()
  expect(openChosenDevices).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(5000)
  expect(openChosenDevices).toHaveBeenCalledTimes(6)
  await vi.runAllTimersAsync()
  expect(openChosenDevices).toHaveBeenCalledTimes(6)
})
