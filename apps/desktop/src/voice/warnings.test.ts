import { expect, onTestFinished, test, vi } from 'vitest'
import { listeners } from '../application/listeners.ts'
import { createVoiceWarnings } from './warnings.ts'

test('whoever uses the switch of their headset is not told each time that it gives nothing', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const told: string[] = []
  const session = { service: { pushEvent: (text: string) => told.push(text) } }
  const onMicrophoneSilent = listeners()
  createVoiceWarnings({
    service: { servedSession: () => session },
    controller: {
      onRecordingFull: listeners(),
      onMicrophoneSilent,
      devicesInUse: () => ({ input: { name: 'Headset' } }),
    },
  } as unknown as Parameters<typeof createVoiceWarnings>[0])

  const tellAfter = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000)
    onMicrophoneSilent.tell()
    return told.length
  }
  expect([tellAfter(0), tellAfter(5), tellAfter(5)]).toEqual([1, 1, 2])
  expect(told[0]).toContain('„Headset“ liefert nur Stille')
})
