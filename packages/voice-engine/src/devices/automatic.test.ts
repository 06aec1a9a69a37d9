/*
 * Checks which of two sound systems gets to tell its devices and to open streams, with fakes for
 * both. Each fake keeps the callback it was given and notes the ids it is asked to open, so a test
 * can speak for the server or the cards and then see what reached the user.
 */
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, expect, test, vi } from 'vitest'
import type { AudioDevice, AudioDevices, OpenSoundSystem, SoundSystem } from '../device.ts'
import { openSoundSystem } from './automatic.ts'
import { NO_SERVER } from './pulse.ts'

/**
 * Vitest moves the mocks above the imports, so what their factories use has to be hoisted with
 * them.
 */
const systems = vi.hoisted(() => ({
  told: {} as Record<string, (devices: AudioDevices) => void>,
  opened: [] as string[],
}))
const system = vi.hoisted(
  () =>
    (name: string): OpenSoundSystem =>
    (tell) => {
      systems.told[name] = tell
      const open = async (id: string) => void systems.opened.push(`${name} ${id}`) as never
      return { openInput: open, openOutput: open, close: async () => {} } satisfies SoundSystem
    },
)
// The code under test compares with NO_SERVER by identity. The tests import it from this same
// mock, so both have one object.
vi.mock('./pulse.ts', () => ({ NO_SERVER: { inputs: [], outputs: [] }, openSoundSystem: system('server') }))
vi.mock('./alsa.ts', () => ({ openSoundSystem: system('cards') }))
afterEach(() => void vi.unstubAllEnvs())

const device = (id: string, isExclusive = false) => ({ id, isExclusive }) as AudioDevice
/**
 * No device here is exclusive, so this counts as having no card. CARD adds one that is.
 */
const DETOUR = { inputs: [device('ma-alsa-in:default')], outputs: [device('ma-alsa-out:default')] }
const CARD = { ...DETOUR, outputs: [...DETOUR.outputs, device('ma-alsa-out:hw:0,0', true)] }
const SERVER = { inputs: [device('ma-pulse-in:a')], outputs: [] }

test('without a sound server people use their card, until a server wants it', async () => {
  vi.stubEnv('PULSE_SERVER', '')
  const told: AudioDevices[] = []
  const { openOutput } = openSoundSystem((devices) => told.push(devices))
  const open = (id: string) => openOutput(id, vi.fn(), vi.fn())
  const tell = (name: string, devices: AudioDevices) => {
    systems.told[name]!(devices)
    return told.at(-1)
  }
  systems.told.server!(NO_SERVER)
  // The cards are imported only after the server's answer, so their callback appears a little
  // later.
  await soon(() => expect(systems.told.cards).toBeDefined())
  expect([tell('cards', DETOUR), tell('cards', CARD)]).toEqual([NO_SERVER, CARD])
  await open('ma-alsa-out:default')

  // Once a server has come, the cards are no longer passed on: the second answer is still the
  // server's list, told before. When the server goes, that is told as it is, without a return to
  // the cards.
  expect([tell('server', SERVER), tell('cards', DETOUR), tell('server', NO_SERVER)]).toEqual([
    SERVER,
    SERVER,
    NO_SERVER,
  ])
  // Only ids with ALSA's prefix go to the cards, so this one goes to the server.
  await open('ma-pulse-out:a')
  expect(systems.opened).toEqual(['cards ma-alsa-out:default', 'server ma-pulse-out:a'])
})

test('whoever names a sound server gets no other sound', () => {
  vi.stubEnv('PULSE_SERVER', 'unix:/nowhere')
  const devicesChanged = vi.fn()
  openSoundSystem(devicesChanged)
  systems.told.server!(NO_SERVER)
  // With a named server the empty list is passed on within the call itself, so there is nothing to
  // wait for.
  expect(devicesChanged).toHaveBeenCalledExactlyOnceWith(NO_SERVER)
})
