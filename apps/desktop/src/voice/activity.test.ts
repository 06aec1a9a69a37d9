import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { powerSaveBlocker } from '@brondal/shell/system/power-save-blocker.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { listeners } from '../application/listeners.ts'
import { createVoiceActivity } from './activity.ts'
import type { Voice } from './contract.ts'
import { countVoiceEvents } from './statistics/counters.ts'

let log: string[]

beforeEach(() => {
  vi.useFakeTimers()
  log = []
  vi.spyOn(console, 'info').mockImplementation((line: string) => void log.push(line))
  vi.spyOn(powerSaveBlocker, 'start').mockReturnValue(1)
  vi.spyOn(powerSaveBlocker, 'stop').mockReturnValue()
})
afterEach(() => {
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** What the log tells of voice, without what depends on the machine. */
const statsLines = () =>
  log
    .filter((line) => line.includes('[voice-stats]'))
    .map((line) => line.replace(/ loopP99=.* cpuGpu=\S*/, ''))

test('while there is a server, the computer stays awake and the log tells how voice fares', async () => {
  const tabs: { state: ConnectionState }[] = [{ state: 'disconnected' }]
  const controllerStats = {
    pingMs: 12 as number | null,
    connectionBind: 1,
    voiceBytesReceived: 50_000,
    voiceBytesSent: 0,
    jitterMs: 180,
  }
  const onAudioStateChanged = listeners()
  const isOpen = { voice: true }
  const { endVoiceActivity } = createVoiceActivity({
    connection: {
      onAudioStateChanged,
      onActiveConnectionChanged: listeners(),
      listConnections: () => ({ connections: tabs }),
    },
    choices: {
      captureBackend: 'pulse',
      playbackBackend: 'auto',
      pushToTalk: true,
      noiseSuppressionStrength: 70,
    },
    service: {
      getSharedNativeVoice: () => (isOpen.voice ? { getVoiceStatsSnapshot: () => controllerStats } : null),
    },
  } as unknown as Voice)
  const change = (...states: ConnectionState[]) => {
    tabs.splice(0, tabs.length, ...states.map((state) => ({ state })))
    onAudioStateChanged.tell()
  }

  change('disconnected')
  expect(powerSaveBlocker.start).not.toHaveBeenCalled()
  change('connecting')
  change('connected', 'reconnecting')
  expect(powerSaveBlocker.start).toHaveBeenCalledOnce()

  await vi.advanceTimersByTimeAsync(30_000)
  controllerStats.voiceBytesReceived += 240_000
  await vi.advanceTimersByTimeAsync(30_000)
  // A new connection counts from 0.
  Object.assign(controllerStats, { connectionBind: 2, voiceBytesReceived: 900_000 })
  countVoiceEvents({ lost: 2 })
  await vi.advanceTimersByTimeAsync(30_000)
  isOpen.voice = false
  countVoiceEvents({ late: 1 })
  change('disconnected', 'error')
  await vi.advanceTimersByTimeAsync(0)
  const counts = (lost: number, late: number) =>
    `underruns=0 recovered=0 bufStop=0 lost=${lost} resync=0 late=${late} busy=0 reorder=0 txDefer=0 txDrop=0`
  const choices = 'capture=pulse playback=auto mode=ptt ns=70 procTx=1 jitter=180ms'
  expect(statsLines()).toEqual([
    `[voice-stats] 30s ${counts(0, 0)} ping=12ms rx=64kbps tx=0kbps ${choices}`,
    `[voice-stats] 30s ${counts(2, 0)} ping=12ms rx=0kbps tx=0kbps ${choices}`,
    `[voice-stats] 0s ${counts(0, 1)} ping=?ms rx=0kbps tx=0kbps`,
  ])
  expect(powerSaveBlocker.stop).toHaveBeenCalledOnce()
  await endVoiceActivity()
  expect(powerSaveBlocker.stop).toHaveBeenCalledOnce()
})
