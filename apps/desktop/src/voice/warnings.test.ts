import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openEvening } from './server/testing.ts'
import { checkRightToTalk } from './warnings.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  for (const method of ['info', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue()
})

test('whoever uses the switch of their headset is not told each time that it gives nothing', async () => {
  const { news, run, log } = await openEvening()
  const told = () => log().filter((line) => line.includes('„mouth“ liefert nur Stille')).length
  const tellAfter = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000)
    news.microphone_silent()
    return told()
  }
  await run(1000)
  expect([tellAfter(0), tellAfter(5), tellAfter(5)]).toEqual([1, 1, 2])
})

test('whoever talks is told once each time that nobody hears them, or that somebody does again', async () => {
  const { voice, session, enter, tell, log } = await openEvening()
  for (const cid of ['1', '2', '3']) {
    const channel_needed_talk_power = cid === '1' ? '0' : '50'
    tell('channellist', { cid, channel_name: `Channel ${cid}`, channel_needed_talk_power })
  }
  enter(1, 'ada')
  const told = () => log().filter((line) => line.includes('sprechen'))
  const counts = ['1', '2', '2', '1', '1', '2', '3'].map((ctid) => {
    tell('notifyclientmoved', { clid: '1', ctid })
    checkRightToTalk(voice, session)
    return told().length
  })
  expect(counts).toEqual([0, 1, 1, 2, 2, 3, 4])
  expect(told()[0]).toContain('In diesem Channel darfst du nicht sprechen')
  expect(told()[1]).toContain('Du darfst in diesem Channel jetzt sprechen')
})
