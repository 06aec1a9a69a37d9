import { expect, onTestFinished, test, vi } from 'vitest'
import { listeners } from '../application/listeners.ts'
import type { Session } from '../session/session.ts'
import { createVoiceWarnings } from './warnings.ts'

function openWarnings() {
  const told: string[] = []
  const model = { connection: new AbortController(), ownChannelId: 1n, clientMap: new Map([[5, {}]]) }
  const channels = { silent: [2n, 3n] }
  const session = {
    model,
    service: {
      pushEvent: (text: string) => told.push(text),
      ownClientId: () => 5,
      ownClientCanTalk: () => !channels.silent.includes(model.ownChannelId),
    },
  } as unknown as Session
  const onMicrophoneSilent = listeners()
  const { checkRightToTalk } = createVoiceWarnings({
    broadcast() {},
    service: { servedSession: () => session },
    controller: {
      onRecordingFull: listeners(),
      onMicrophoneSilent,
      devicesInUse: () => ({ input: { name: 'Headset' } }),
    },
  } as unknown as Parameters<typeof createVoiceWarnings>[0])
  return {
    told,
    onMicrophoneSilent,
    talkIn(channelId: bigint) {
      model.ownChannelId = channelId
      checkRightToTalk(session)
      return told.length
    },
  }
}

test('whoever uses the switch of their headset is not told each time that it gives nothing', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { told, onMicrophoneSilent } = openWarnings()
  const tellAfter = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000)
    onMicrophoneSilent.tell()
    return told.length
  }
  expect([tellAfter(0), tellAfter(5), tellAfter(5)]).toEqual([1, 1, 2])
  expect(told[0]).toContain('„Headset“ liefert nur Stille')
})

test('whoever talks is told once each time that nobody hears them, or that somebody does again', () => {
  const { told, talkIn } = openWarnings()
  expect([1n, 2n, 2n, 1n, 1n, 2n, 3n].map(talkIn)).toEqual([0, 1, 1, 2, 2, 3, 4])
  expect(told[0]).toContain('In diesem Channel darfst du nicht sprechen')
  expect(told[1]).toContain('Du darfst in diesem Channel jetzt sprechen')
})
