/*
 * Counts the recovery attempts under fake timers, by the warning that each failed one logs. The
 * chosen headset refuses to open, so that every attempt fails and is counted.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { refuse } from './devices/testing.ts'
import { recoverCaptureAfterMedia } from './media-recovery.ts'
import { openTestVoice } from './testing.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))

test('after a screen share the devices are looked after for five seconds, from the last call on', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(console, 'info').mockReturnValue()
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const attempts = () => warn.mock.calls.filter(([line]) => `${line}`.includes('recover-capture')).length
  const { voice, pulse } = await openTestVoice()
  pulse.plugInput('headset').ready = refuse('busy')
  voice.choices.inputDeviceId = 'headset'
  await recoverCaptureAfterMedia(voice)
  await vi.advanceTimersByTimeAsync(100)
  // This call comes before the first retry at 400 ms and cancels all four that were planned.
  await recoverCaptureAfterMedia(voice)
  expect(attempts()).toBe(2)
  await vi.advanceTimersByTimeAsync(5100)
  // Two direct attempts and the four retries of the second call, the last after 5000 ms, make six.
  expect(attempts()).toBe(6)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(attempts()).toBe(6)
})
