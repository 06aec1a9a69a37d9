import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openDeviceController, refuse } from '../devices/testing.ts'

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

test('a headset is used whenever it is plugged in', async () => {
  const headset = { outputDeviceId: 'headset', outputDeviceName: 'Headset' }
  const { pulse, waitForDevices } = await openDeviceController(headset)
  await waitForDevices('mouth', 'ears')

  log.length = 0
  const device = pulse.plugOutput('headset')
  await waitForDevices('mouth', 'headset')
  expect(log).toEqual([
    '[native-voice] device topology changed — soft-rebind capture+playback',
    '[native-voice] playback -> headset (headset)',
  ])

  log.length = 0
  pulse.unplug(device)
  await waitForDevices('mouth', 'ears')
  expect(log.slice(1)).toEqual([
    '[native-voice] playback device missing — soft-rebind capture+playback',
    '[native-voice] configured output device not in list — falling back to default headset Headset / headset',
    '[native-voice] playback -> ears (ears) — requested headset is not available',
  ])
})

test('a lost headset is not taken for another one of its name, but found again in another socket', async () => {
  const chosen = { outputDeviceId: 'headset 1', outputDeviceName: 'Headset' }
  const { pulse, waitForDevices } = await openDeviceController(chosen)
  const plugHeadset = (id: string) => Object.assign(pulse.plugOutput(id), { name: 'Headset' })
  plugHeadset('headset 2')
  const lost = plugHeadset('headset 1')
  await waitForDevices('mouth', 'headset 1')
  pulse.unplug(lost)
  await waitForDevices('mouth', 'ears')
  plugHeadset('headset 3')
  pulse.plugInput('camera')
  await waitForDevices('mouth', 'headset 3')
})

test('whoever follows the default moves with it, until nothing is left', async () => {
  const { pulse, waitForDevices } = await openDeviceController()
  await waitForDevices('mouth', 'ears')
  pulse.ears.isDefault = false
  const newDefault = { ...pulse.ears, id: 'monitor', isDefault: true }
  const monitor = Object.assign(pulse.plugOutput('monitor'), newDefault)
  const camera = pulse.plugInput('camera')
  await waitForDevices('mouth', 'monitor')
  expect(log.at(-1)).toBe('[native-voice] playback -> monitor (ears) [system default]')
  for (const device of [pulse.mouth, camera, monitor, pulse.ears]) pulse.unplug(device)
  await waitForDevices(undefined, undefined)
})

test('a device that does not open leaves the last one, and says why', async () => {
  const { controller, pulse, choices, waitForDevices } = await openDeviceController()
  await waitForDevices('mouth', 'ears')
  pulse.plugInput('broken').ready = refuse('Device unavailable')
  pulse.plugOutput('broken').ready = refuse('No such entity')

  await expect(controller.softSwitchDevices({ ...choices, inputDeviceId: 'broken' })).rejects.toThrow(
    '„broken“ lässt sich nicht öffnen (Device unavailable)',
  )
  await waitForDevices('mouth', 'ears')
  await controller.softSwitchDevices({ ...choices, outputDeviceId: 'broken' })
  await waitForDevices('mouth', 'ears')
  expect(log).toContain('[native-voice] playback set_device failed for broken, using ears (ears)')
})

test('people look through other sound cards, and what is open goes on until they choose one', async () => {
  const { controller, plugCard, choices, waitForDevices } = await openDeviceController()
  await waitForDevices('mouth', 'ears')
  const card = plugCard('ma-alsa-out:hw:1,0')
  const onAlsa = { ...choices, playbackBackend: 'alsa', outputDeviceId: card.id } as const
  await controller.preferAudioBackends(onAlsa)
  expect(controller.listDevices().outputs.map(({ id }) => id)).toEqual(['ma-alsa-out:default', card.id])
  plugCard('ma-alsa-out:hw:2,0')
  await controller.preferAudioBackends(onAlsa)
  await waitForDevices('mouth', 'ears')

  await controller.softSwitchDevices(onAlsa)
  await waitForDevices('mouth', card.id)

  // An engine that starts anew knows nothing of it.
  await controller.shutdown()
  await controller.initialize()
  await waitForDevices('mouth', card.id)

  card.ready = refuse('Device unavailable')
  await controller.softSwitchDevices(choices)
  await controller.softSwitchDevices(onAlsa)
  await waitForDevices('mouth', 'ma-alsa-out:default')

  const microphone = plugCard('ma-alsa-in:hw:1,0')
  microphone.ready = refuse('Device unavailable')
  await controller.softSwitchDevices({ ...onAlsa, captureBackend: 'alsa', inputDeviceId: microphone.id })
  await waitForDevices('ma-alsa-in:default', 'ma-alsa-out:default')
})

test('a microphone that does not open yet is tried again, without a word', async () => {
  vi.useFakeTimers()
  const { pulse, waitForDevices } = await openDeviceController({ inputDeviceId: 'headset' })
  setInterval(() => pulse.clock.run(100), 100)
  await waitForDevices('mouth', 'ears')
  pulse.unplug(pulse.mouth)
  const headset = pulse.plugInput('headset')
  headset.ready = refuse('Connection refused')
  await vi.advanceTimersByTimeAsync(30_000)
  expect(log.filter((line) => line.includes('Connection refused'))).toHaveLength(1)

  headset.ready = Promise.resolve()
  await waitForDevices('headset', 'ears')
})

test('a microphone that never opens holds up no other choice', async () => {
  vi.useFakeTimers()
  const { controller, pulse, choices, waitForDevices } = await openDeviceController()
  await waitForDevices('mouth', 'ears')
  pulse.plugOutput('headset')
  const broken = pulse.plugInput('broken')
  broken.ready = new Promise(() => {})
  const onBroken = { ...choices, inputDeviceId: broken.id }
  const failing = expect(controller.softSwitchDevices(onBroken)).rejects.toThrow('timed out')
  await vi.advanceTimersByTimeAsync(5000)
  await failing
  pulse.unplug(pulse.mouth)
  await vi.advanceTimersByTimeAsync(30_000)

  const start = Date.now()
  await controller.softSwitchDevices({ ...onBroken, outputDeviceId: 'headset' })
  await waitForDevices(undefined, 'headset')
  pulse.plugInput('camera')
  await controller.softSwitchDevices({ ...onBroken, inputDeviceId: 'camera', outputDeviceId: 'headset' })
  await waitForDevices('camera', 'headset')
  expect(Date.now() - start).toBeLessThan(1000)
})
