/*
 * Runs the sound system against a real sound server, and only where hasPulseAudio() holds. Before
 * a test, the server is made but not started, and PULSE_SERVER is set before the system opens,
 * since that names no server when it connects. `devices` keeps the last list told, and the tests
 * wait on it while they plug headsets, signal the server and open streams.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hasPulseAudio, newSoundServer, type SoundServer } from '../../../../scripts/pulseaudio.ts'
import type { AudioDevices, Block, SoundSystem } from '../device.ts'
import { loudness, tone } from '../testing/sounds.ts'
import { openSoundSystem } from './pulse.ts'

let server: SoundServer
let system: SoundSystem
let devices: AudioDevices | undefined

beforeEach(() => {
  server = newSoundServer()
  vi.stubEnv('PULSE_SERVER', server.address)
  devices = undefined
  system = openSoundSystem((to) => {
    devices = to
  })
})
afterEach(async () => {
  await system.close()
  await server.close()
  vi.unstubAllEnvs()
})

/**
 * Inputs come before outputs. Until a first list is told this is undefined, so waiting for []
 * needs a told list, though one with devices and no default would pass too.
 */
const defaults = () =>
  devices && [...devices.inputs, ...devices.outputs].filter(({ isDefault }) => isDefault).map(({ id }) => id)
const waitForDevices = (ids: string[]) => soon(() => expect(defaults()).toEqual(ids))

test.runIf(hasPulseAudio())('the sound server comes, ends, hangs and comes back', async () => {
  await waitForDevices([])
  await server.start()
  await server.plugHeadset('ada')
  const { env } = await server.plugHeadset('bert')
  // The device lists read these variables at each answer and prefer them to the server's default.
  // If no change prompts a new question, the next comes about two seconds after the last.
  vi.stubEnv('PULSE_SINK', env.PULSE_SINK)
  vi.stubEnv('PULSE_SOURCE', env.PULSE_SOURCE)
  await waitForDevices(['ma-pulse-in:bert-mouth', 'ma-pulse-out:bert-ears'])

  const lost = vi.fn()
  await (await system.openOutput('ma-pulse-out:bert-ears', () => {}, lost)).start()
  await server.signal('SIGKILL')
  // Streams hear of the loss before the empty list goes out, so `lost` can be checked right after
  // this wait.
  await waitForDevices([])
  expect(lost.mock.calls).toEqual([['Connection terminated']])

  await server.start()
  await server.plugHeadset('bert')
  await waitForDevices(['ma-pulse-in:bert-mouth', 'ma-pulse-out:bert-ears'])
  await (await system.openOutput('ma-pulse-out:bert-ears', () => {}, lost)).start()
  // A stopped server keeps its connection but owes answers. The next question may be 2 seconds
  // away, and 3 more pass before the server counts as gone.
  await server.signal('SIGSTOP')
  await waitForDevices([])
  expect(lost).toHaveBeenCalledTimes(2)
  await server.signal('SIGCONT')
  await waitForDevices(['ma-pulse-in:bert-mouth', 'ma-pulse-out:bert-ears'])

  await server.signal('SIGSTOP')
  const stoppedAt = performance.now()
  await system.close()
  expect(performance.now() - stoppedAt).toBeLessThan(5000)
})

test.runIf(hasPulseAudio())('what the speakers play is heard, and messages get through', async () => {
  await server.start()
  const { unplug } = await server.plugHeadset('ada')
  await waitForDevices(['ma-pulse-in:ada-mouth', 'ma-pulse-out:ada-ears'])
  await expect(system.openInput('ma-pulse-in:nothing', vi.fn(), vi.fn())).rejects.toThrow('No such entity')

  const lost = vi.fn()
  let heard = 0
  let blocks = 0
  const hear = (block: Block) => {
    heard = loudness(block)
    blocks += 1
  }
  const speakers = await system.openOutput('ma-pulse-out:ada-ears', tone(440), lost)
  const microphone = await system.openInput('ma-pulse-in:ada-ears.monitor', hear, vi.fn())
  await speakers.start()
  await microphone.start()
  await soon(() => expect(heard).toBeCloseTo(0.21, 2))

  // A turn blocks this thread while it polls, which delays timers. Once sorted, index 25 of 50
  // leaves room for 24 slower waits.
  const waits: number[] = []
  for (let count = 0; count < 50; count += 1) {
    const at = performance.now()
    await delay(1)
    waits.push(performance.now() - at)
  }
  // Other programs may hold this one up now and then.
  expect(waits.sort((a, b) => a - b)[25]).toBeLessThan(15)

  // What was recorded while the program slept is not heard late.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300)
  // The sleep of 300 ms exceeds the 200 ms after which an input drops what piled up. If 100 ms
  // pass here, fewer than 100 / 10 + 10 = 20 blocks may come.
  const awakeAt = performance.now()
  blocks = 0
  await delay(100)
  expect(blocks).toBeLessThan((performance.now() - awakeAt) / 10 + 10)

  microphone.stop()
  heard = 0
  await delay(100)
  expect(heard).toBe(0)

  // The server would go on with what the speakers play.
  const { unplug: unplugMicrophone } = await server.plugHeadset('bert')
  // With this default, a microphone stream that was moved would hear the tone that still plays,
  // and `heard` would not stay 0.
  await server.pactl('set-default-source', 'ada-ears.monitor')
  const microphoneLost = vi.fn()
  await (await system.openInput('ma-pulse-in:bert-mouth', hear, microphoneLost)).start()
  await unplugMicrophone()
  await soon(() => expect(microphoneLost).toHaveBeenCalledOnce())
  expect(heard).toBe(0)

  await unplug()
  await soon(() => expect(lost).toHaveBeenCalledOnce())
  // The server offers a device that nobody hears.
  await server.pactl('load-module', 'module-null-sink', 'sink_name=auto_null')
  await soon(() => expect(devices).toEqual({ inputs: [], outputs: [], recordsSpeakers: true }))
})
