/*
 * Plays one evening on a server with fake timers, and compares the statistics lines in the log and
 * the calls to the power save blocker with what is expected. Console output goes into `log`, which
 * starts empty before a test.
 */
import { powerSaveBlocker } from '@brondal/shell/system/power-save-blocker.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { endVoiceActivity } from './activity.ts'
import { openEvening } from './server/testing.ts'
import { countVoiceEvents } from './statistics/counters.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
let log: string[]
beforeEach(() => {
  vi.useFakeTimers()
  log = []
  vi.spyOn(console, 'info').mockImplementation((line: string) => void log.push(line))
  vi.spyOn(console, 'warn').mockReturnValue()
  // With both calls stubbed the test does not keep the real machine awake, and the calls can be
  // counted.
  vi.spyOn(powerSaveBlocker, 'start').mockReturnValue(1)
  vi.spyOn(powerSaveBlocker, 'stop').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** What the log tells of voice, without what depends on the machine. */
const statsLines = () =>
  log
    .filter((line) => line.includes('[voice-stats]'))
    .map((line) => line.replace(/ loopP99=.* cpuGpu=\S*/, ''))

test('while there is a server, the computer stays awake and the log tells how voice fares', async () => {
  const { voice, connections, connect, run, fail } = await openEvening()
  expect(powerSaveBlocker.start).toHaveBeenCalledOnce()
  Object.assign(voice.choices, { noiseSuppressionStrength: 70, captureBackend: 'pulse' })
  const bytes = { voice_bytes_received: 50_000, voice_bytes_send: 0 }
  // The connection hands out the shared `bytes` object, so later changes to it show at the next
  // reading. It must be called again after `connect`, as it patches whichever connection is
  // current.
  const count = () => Object.assign(voice.controller.connection!, { statistics: () => bytes })

  count()
  await run(30_000)
  // 240,000 bytes in 30 s are 1,920,000 bits, hence `rx=64kbps`. The 50,000 from before must not
  // count.
  bytes.voice_bytes_received += 240_000
  await run(30_000)
  // A new connection counts from 0.
  await connect()
  count()
  // Measured against the 290,000 of the old connection this would show about 163 kbps. The
  // expected line has 0, as a first reading is just a starting point.
  bytes.voice_bytes_received = 900_000
  countVoiceEvents({ lost: 2 })
  await run(30_000)
  fail()
  // Counted after the failure, this still has to appear in the closing line, which has neither a
  // ping nor choices.
  countVoiceEvents({ late: 1 })
  await connections.disconnect()
  await run(0)
  const counts = (lost: number, late: number) =>
    `underruns=0 recovered=0 bufStop=0 lost=${lost} resync=0 late=${late} busy=0 reorder=0 txDefer=0 txDrop=0`
  const choices = 'capture=pulse playback=auto mode=ptt ns=70 procTx=1 jitter=180ms'
  expect(statsLines()).toEqual([
    `[voice-stats] 30s ${counts(0, 0)} ping=12ms rx=64kbps tx=0kbps ${choices}`,
    `[voice-stats] 30s ${counts(2, 0)} ping=12ms rx=0kbps tx=0kbps ${choices}`,
    `[voice-stats] 0s ${counts(0, 1)} ping=?ms rx=0kbps tx=0kbps`,
  ])
  expect(powerSaveBlocker.stop).toHaveBeenCalledOnce()
  // Ending what has already ended must add no fourth line and no second `stop`, even a minute
  // later.
  await endVoiceActivity()
  await run(60_000)
  expect([statsLines().length, vi.mocked(powerSaveBlocker.stop).mock.calls.length]).toEqual([3, 1])
})
