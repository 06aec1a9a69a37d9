/*
 * Tests the microphone level display from its start to its end: which microphone is listened to,
 * who receives the levels and what stops it. The engine's two meter methods are replaced by ones
 * that just note the microphone's id, null meaning that none is listened to. Levels are then fed
 * in by hand, and each made-up window passes what it is told into one shared list.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Tell } from '../windows/broadcast.ts'
import { shutdown } from './controller/lifecycle.ts'
import { startMicLevelTest, stopMicLevelTest } from './level-test.ts'
import { openTestVoice } from './testing.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})

/** Somebody who speaks into a headset, with the microphone that a test listens to. */
async function open() {
  const { voice, engine, pulse, news } = await openTestVoice()
  const headset = pulse.plugInput('headset')
  Object.assign(voice.choices, { inputDeviceId: 'headset', inputDeviceName: 'Headset' })
  const tested = { microphone: null as string | null }
  engine.start_level_meter = async (id) => void Object.assign(tested, { microphone: id })
  engine.stop_level_meter = () => void Object.assign(tested, { microphone: null })
  const levels: unknown[] = []
  const window = () => {
    // Aborting this signal is how a window tells the test that it has gone.
    const closed = new AbortController()
    const tell: Tell = (_, payload) => levels.push((payload as { level: number }).level)
    return { gone: closed.signal, tell, close: () => closed.abort() }
  }
  return { voice, engine, pulse, headset, news, tested, levels, window }
}

test('people see the level of the microphone that they test, else of their own, until they stop', async () => {
  const { voice, news, tested, levels, window } = await open()
  await startMicLevelTest(voice, {}, window())
  expect(tested.microphone).toBe('headset')
  // A given id goes before the stored choice, even when it is "default", so the test moves from
  // the headset to the system's microphone.
  await startMicLevelTest(voice, { inputDeviceId: 'default', inputDeviceName: '' }, window())
  expect(tested.microphone).toBe('mouth')
  news.level(42)
  stopMicLevelTest(voice)
  // This level comes after the stop, so only 42 may be in the list.
  news.level(43)
  expect([levels, tested.microphone]).toEqual([[42], null])
})

test('a test that is stopped while the engine opens never listens', async () => {
  const { voice, tested, window } = await open()
  // With the controller shut down, the start has to wait for a new one, which leaves time to stop
  // the test in between.
  await shutdown(voice.controller)
  const starting = startMicLevelTest(voice, {}, window())
  // The start has already run up to its first await, so its own abort controller is in place and
  // is the one that this stops.
  stopMicLevelTest(voice)
  await starting
  expect(tested.microphone).toBeNull()
})

test('a test ends with its window, and with no other', async () => {
  const { voice, tested, window } = await open()
  const [first, second] = [window(), window()]
  await startMicLevelTest(voice, {}, first)
  await startMicLevelTest(voice, {}, second)
  // The second start aborted the first test, which also removed the listener on the first window.
  // Closing that window therefore leaves the headset being listened to.
  first.close()
  expect(tested.microphone).toBe('headset')
  second.close()
  expect(tested.microphone).toBeNull()
})

test('people read why a microphone cannot be tested', async () => {
  const { voice, engine, pulse, headset, news, levels, window } = await open()
  engine.start_level_meter = () => Promise.reject(new Error('Device unavailable'))
  await expect(startMicLevelTest(voice, {}, window())).rejects.toThrow('„headset“ lässt sich nicht testen')
  // The failed start must leave no listener behind, so this level reaches nobody.
  news.level(42)
  expect(levels).toEqual([])

  // With both microphones unplugged, not even the default can take the headset's place, and the
  // message is a different one.
  for (const microphone of [headset, pulse.mouth]) pulse.unplug(microphone)
  await expect(startMicLevelTest(voice, {}, window())).rejects.toThrow('Keine Geräte gefunden')
})
