import type { AudioDevices } from '@brondal/voice-engine/device.ts'
import { createLatestNews } from '@brondal/voice-engine/latest-news.ts'
import { expect, test } from 'vitest'
import type { Tell } from '../windows/broadcast.ts'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from './audio-preferences.ts'
import type { ControllerCore, Voice } from './contract.ts'
import { createMicrophoneSettings } from './controller/microphone-settings.ts'
import { createLevelTest } from './level-test.ts'

const headset = { id: 'ma-pulse-in:headset', name: 'Headset', driver: 'PulseAudio', isDefault: false }
const webcam = { id: 'ma-pulse-in:webcam', name: 'Webcam', driver: 'PulseAudio', isDefault: true }

/** An engine whose microphones a test may listen to. */
function open({ inputs = [headset, webcam] }: Partial<AudioDevices> = {}) {
  const { news, on } = createLatestNews()
  const engine = {
    on,
    available_devices: () => ({ inputs, outputs: [] }),
    heard: null as string | null,
    isBusy: false,
    async start_level_meter(id: string) {
      if (engine.isBusy) throw new Error('Device unavailable')
      engine.heard = id
    },
    stop_level_meter() {
      engine.heard = null
    },
  }
  const controller = createMicrophoneSettings({ engine } as unknown as ControllerCore)
  const opening = Promise.withResolvers<void>()
  const service = {
    async ensureSharedNativeVoice() {
      await opening.promise
      return controller
    },
    getSharedNativeVoice: () => controller,
  }
  const levels: unknown[] = []
  const levelTest = createLevelTest({
    choices: { ...DEFAULT_AUDIO_DEVICE_PREFERENCES, inputDeviceId: headset.id, inputDeviceName: 'Headset' },
    service,
  } as unknown as Voice)
  const window = () => {
    const closed = new AbortController()
    const tell: Tell = (_, payload) => levels.push((payload as { level: number }).level)
    return { gone: closed.signal, tell, close: () => closed.abort() }
  }
  return { levelTest, engine, news, levels, opening, window }
}

test('people see the level of the microphone that they test, else of their own, until they stop', async () => {
  const { levelTest, engine, news, levels, opening, window } = open()
  opening.resolve()
  await levelTest.startMicLevelTest({}, window())
  expect(engine.heard).toBe(headset.id)
  await levelTest.startMicLevelTest({ inputDeviceId: 'default', inputDeviceName: '' }, window())
  expect(engine.heard).toBe(webcam.id)
  news.level(42)
  levelTest.stopMicLevelTest()
  news.level(43)
  expect(levels).toEqual([42])
  expect(engine.heard).toBeNull()
})

test('a test that is stopped while the engine opens never listens', async () => {
  const { levelTest, engine, opening, window } = open()
  const starting = levelTest.startMicLevelTest({}, window())
  levelTest.stopMicLevelTest()
  opening.resolve()
  await starting
  expect(engine.heard).toBeNull()
})

test('a test ends with its window, and with no other', async () => {
  const { levelTest, engine, opening, window } = open()
  opening.resolve()
  const [first, second] = [window(), window()]
  await levelTest.startMicLevelTest({}, first)
  await levelTest.startMicLevelTest({}, second)
  first.close()
  expect(engine.heard).toBe(headset.id)
  second.close()
  expect(engine.heard).toBeNull()
})

test('people read why a microphone cannot be tested', async () => {
  const nothing = open({ inputs: [] })
  nothing.opening.resolve()
  await expect(nothing.levelTest.startMicLevelTest({}, nothing.window())).rejects.toThrow(
    'Keine Geräte gefunden',
  )

  const busy = open()
  busy.opening.resolve()
  busy.engine.isBusy = true
  await expect(busy.levelTest.startMicLevelTest({}, busy.window())).rejects.toThrow(
    '„Headset“ lässt sich nicht testen',
  )
  busy.news.level(42)
  expect(busy.levels).toEqual([])
})
