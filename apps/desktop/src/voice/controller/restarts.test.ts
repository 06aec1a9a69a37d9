/*
 * Drives a voice controller on an in-memory engine whose sound devices the tests plug, unplug and
 * make fail by hand, and checks which ones end up open. Choices go in through softSwitchDevices or
 * preferAudioBackends, and waitForDevices reads the outcome, microphone first, speakers second.
 * The captured console lines tell why a device was taken. Each test opens a controller of its own,
 * which is shut down when the test finishes.
 */
import { createMemoryEngine } from '@brondal/voice-engine/testing/memory-engine.ts'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from '../audio-preferences.ts'
import { plugCard, refuse, waitForDevices } from '../devices/testing.ts'
import { createVoiceController } from './controller.ts'
import { followEngine } from './follow-engine.ts'
import { initialize, shutdown } from './lifecycle.ts'
import { type DeviceChoices, preferAudioBackends, softSwitchDevices } from './restarts.ts'

let log: string[]
beforeEach(() => {
  log = []
  for (const level of ['info', 'warn'] as const)
    vi.spyOn(console, level).mockImplementation((...line) => void log.push(line.join(' ')))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** A controller for what people have chosen. */
async function openDeviceController(chosen: Partial<DeviceChoices> = {}) {
  const memory = createMemoryEngine()
  const controller = createVoiceController(memory.engine)
  // A test names only what differs from the defaults; the full set goes back to it for later
  // switches.
  const choices = { ...DEFAULT_AUDIO_DEVICE_PREFERENCES, ...chosen }
  followEngine(controller)
  // The engine does not run yet, so this only keeps the choice; the devices are opened once it is
  // initialized.
  await softSwitchDevices(controller, choices)
  await initialize(controller)
  onTestFinished(() => shutdown(controller))
  return { ...memory, controller, choices }
}

test('a headset is used whenever it is plugged in', async () => {
  const headset = { outputDeviceId: 'headset', outputDeviceName: 'Headset' }
  const opened = await openDeviceController(headset)
  const { pulse } = opened
  await waitForDevices(opened, 'mouth', 'ears')

  // What was logged while opening does not count in the exact comparison below.
  log.length = 0
  const device = pulse.plugOutput('headset')
  await waitForDevices(opened, 'mouth', 'headset')
  expect(log).toEqual([
    '[native-voice] device topology changed — soft-rebind capture+playback',
    '[native-voice] playback -> headset (headset)',
  ])

  log.length = 0
  pulse.unplug(device)
  await waitForDevices(opened, 'mouth', 'ears')
  // Whatever comes first is left out. From then on the order counts: what is missing, what is
  // taken instead, what was opened.
  expect(log.slice(1)).toEqual([
    '[native-voice] playback device missing — soft-rebind capture+playback',
    '[native-voice] configured output device not in list — falling back to default headset Headset / headset',
    '[native-voice] playback -> ears (ears) — requested headset is not available',
  ])
})

// Id 1 is lost while id 2, of the same name, is already there: that one is somebody else's, so the
// default speakers take over. Id 3 appears after the loss and is taken for the lost headset by its
// name.
test('a lost headset is not taken for another one of its name, but found again in another socket', async () => {
  const chosen = { outputDeviceId: 'headset 1', outputDeviceName: 'Headset' }
  const opened = await openDeviceController(chosen)
  const { pulse } = opened
  const plugHeadset = (id: string) => Object.assign(pulse.plugOutput(id), { name: 'Headset' })
  plugHeadset('headset 2')
  const lost = plugHeadset('headset 1')
  await waitForDevices(opened, 'mouth', 'headset 1')
  pulse.unplug(lost)
  await waitForDevices(opened, 'mouth', 'ears')
  plugHeadset('headset 3')
  pulse.plugInput('camera')
  await waitForDevices(opened, 'mouth', 'headset 3')
})

test('whoever follows the default moves with it, until nothing is left', async () => {
  const opened = await openDeviceController()
  const { pulse } = opened
  await waitForDevices(opened, 'mouth', 'ears')
  pulse.ears.isDefault = false
  const newDefault = { ...pulse.ears, id: 'monitor', isDefault: true }
  // The fields are copied onto the plugged device itself, so that it can be unplugged later. It
  // keeps the name of the ears, hence "monitor (ears)" in the log.
  const monitor = Object.assign(pulse.plugOutput('monitor'), newDefault)
  const camera = pulse.plugInput('camera')
  await waitForDevices(opened, 'mouth', 'monitor')
  expect(log.at(-1)).toBe('[native-voice] playback -> monitor (ears) [system default]')
  for (const device of [pulse.mouth, camera, monitor, pulse.ears]) pulse.unplug(device)
  await waitForDevices(opened, undefined, undefined)
})

test('a device that does not open leaves the last one, and says why', async () => {
  const opened = await openDeviceController()
  const { controller, pulse, choices } = opened
  await waitForDevices(opened, 'mouth', 'ears')
  pulse.plugInput('broken').ready = refuse('Device unavailable')
  pulse.plugOutput('broken').ready = refuse('No such entity')

  // Only the microphone differs from the last choice, so only that side is opened, and its failure
  // reaches whoever chose.
  await expect(softSwitchDevices(controller, { ...choices, inputDeviceId: 'broken' })).rejects.toThrow(
    '„broken“ lässt sich nicht öffnen (Device unavailable)',
  )
  await waitForDevices(opened, 'mouth', 'ears')
  // This takes back the broken microphone as well, so both sides differ and both are opened.
  // Speakers that fail do not reject: others are used, and only the log tells.
  await softSwitchDevices(controller, { ...choices, outputDeviceId: 'broken' })
  await waitForDevices(opened, 'mouth', 'ears')
  expect(log).toContain('[native-voice] playback set_device failed for broken, using ears (ears)')
})

test('people look through other sound cards, and what is open goes on until they choose one', async () => {
  const opened = await openDeviceController()
  const { controller, choices } = opened
  await waitForDevices(opened, 'mouth', 'ears')
  const card = plugCard(opened, 'ma-alsa-out:hw:1,0')
  const onAlsa = { ...choices, playbackBackend: 'alsa', outputDeviceId: card.id } as const
  await preferAudioBackends(controller, onAlsa)
  // The list shows the other backend already, while the ears of the first one stay open.
  expect(controller.engine.available_devices().outputs.map(({ id }) => id)).toEqual([
    'ma-alsa-out:default',
    card.id,
  ])
  // A card that appears while people are browsing changes the list, but must not move anybody off
  // the ears.
  plugCard(opened, 'ma-alsa-out:hw:2,0')
  await preferAudioBackends(controller, onAlsa)
  await waitForDevices(opened, 'mouth', 'ears')

  await softSwitchDevices(controller, onAlsa)
  await waitForDevices(opened, 'mouth', card.id)

  // An engine that starts anew knows nothing of it.
  await shutdown(controller)
  // The choice is kept beside the controller, not in the engine, so backend and card are found
  // again.
  await initialize(controller)
  await waitForDevices(opened, 'mouth', card.id)

  card.ready = refuse('Device unavailable')
  // The card has to be left first: one that is still open would not be opened again, and its
  // refusal would go unnoticed.
  await softSwitchDevices(controller, choices)
  await softSwitchDevices(controller, onAlsa)
  await waitForDevices(opened, 'mouth', 'ma-alsa-out:default')

  const microphone = plugCard(opened, 'ma-alsa-in:hw:1,0')
  microphone.ready = refuse('Device unavailable')
  // The default of the chosen backend steps in here, so unlike the broken microphone above, this
  // choice does not reject.
  await softSwitchDevices(controller, { ...onAlsa, captureBackend: 'alsa', inputDeviceId: microphone.id })
  await waitForDevices(opened, 'ma-alsa-in:default', 'ma-alsa-out:default')
})

test('a microphone that does not open yet is tried again, without a word', async () => {
  // Faked before the controller opens, so that its health interval runs on the fake clock too.
  vi.useFakeTimers()
  const opened = await openDeviceController({ inputDeviceId: 'headset' })
  const { pulse } = opened
  // The engine has a clock of its own, which has to keep pace with the fake timers.
  setInterval(() => pulse.clock.run(100), 100)
  await waitForDevices(opened, 'mouth', 'ears')
  pulse.unplug(pulse.mouth)
  const headset = pulse.plugInput('headset')
  headset.ready = refuse('Connection refused')
  await vi.advanceTimersByTimeAsync(30_000)
  // In 30 s the health check comes round about 7 times at 4000 ms, or 20 times at 1500 ms. The
  // trouble stays the same all the while, so follow() warns the first time only.
  expect(log.filter((line) => line.includes('Connection refused'))).toHaveLength(1)

  headset.ready = Promise.resolve()
  await waitForDevices(opened, 'headset', 'ears')
})

test('a microphone that never opens holds up no other choice', async () => {
  vi.useFakeTimers()
  const opened = await openDeviceController()
  const { controller, pulse, choices } = opened
  await waitForDevices(opened, 'mouth', 'ears')
  pulse.plugOutput('headset')
  const broken = pulse.plugInput('broken')
  broken.ready = new Promise(() => {})
  const onBroken = { ...choices, inputDeviceId: broken.id }
  // The expectation is attached before time moves on, otherwise the rejection would find no
  // handler.
  const failing = expect(softSwitchDevices(controller, onBroken)).rejects.toThrow('timed out')
  await vi.advanceTimersByTimeAsync(5000)
  await failing
  pulse.unplug(pulse.mouth)
  // With the mouth gone, the checks keep trying the broken microphone, which is still the chosen
  // one.
  await vi.advanceTimersByTimeAsync(30_000)

  const start = Date.now()
  // Only the speakers differ from the last choice, so choose() does not touch the microphone, and
  // a check that is still waiting for it is aborted.
  await softSwitchDevices(controller, { ...onBroken, outputDeviceId: 'headset' })
  await waitForDevices(opened, undefined, 'headset')
  pulse.plugInput('camera')
  await softSwitchDevices(controller, { ...onBroken, inputDeviceId: 'camera', outputDeviceId: 'headset' })
  await waitForDevices(opened, 'camera', 'headset')
  // Date is faked as well, so this measures fake time: a single wait for the microphone's timeout
  // would exceed it.
  expect(Date.now() - start).toBeLessThan(1000)
})
