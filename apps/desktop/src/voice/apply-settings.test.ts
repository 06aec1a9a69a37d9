import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { allSaved } from '../settings/save-json.ts'
import { createAppliedSettings } from './apply-settings.ts'
import { AudioDevicePreferencesService } from './audio-preferences.ts'
import type { Voice, VoiceService } from './contract.ts'
import { openDeviceController, refuse } from './devices/testing.ts'
import { createVoicePreferences } from './preferences.ts'

beforeEach(() => {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
})

/** Somebody at their settings, with the devices in memory. */
async function openSettings() {
  const folder = mkdtempSync(join(tmpdir(), 'apply-settings-'))
  onTestFinished(async () => {
    await allSaved()
    rmSync(folder, { recursive: true })
  })
  const { controller, pulse, plugCard, waitForDevices } = await openDeviceController()
  const file = new AudioDevicePreferencesService(folder)
  const service: Partial<VoiceService> = {
    broadcastState: vi.fn(),
    ensureSharedNativeVoice: async () => {
      await controller.initialize()
      return controller
    },
  }
  const connection = { onSessionConnected: vi.fn() }
  const broadcast = vi.fn()
  const voice = { choices: file.get(), controller, service, connection, broadcast } as unknown as Voice
  const needs = { ...voice, controller }
  const settings = { ...createVoicePreferences(needs, file), ...createAppliedSettings(needs) }
  Object.assign(service, settings)
  return { settings, controller, choices: voice.choices, broadcast, pulse, plugCard, waitForDevices }
}

test('of two headsets with one name, people get the one that they choose', async () => {
  const { settings, pulse, waitForDevices, choices } = await openSettings()
  for (const id of ['left', 'right']) pulse.plugOutput(id).name = 'Gaming Headset'
  await settings.setOutputDevice({ id: 'right', name: 'Gaming Headset' })
  await waitForDevices('mouth', 'right')
  await settings.setOutputDevice({ id: 'left', name: 'Gaming Headset' })
  await waitForDevices('mouth', 'left')
  expect(choices).toMatchObject({ outputDeviceId: 'left', outputDeviceName: 'Gaming Headset' })
})

test('settings that cannot be applied change nothing', async () => {
  const { settings, pulse, waitForDevices, choices } = await openSettings()
  pulse.plugOutput('headset')
  const microphone = pulse.plugInput('camera')
  microphone.ready = refuse('Device unavailable')
  // Looking through other sound cards is no choice yet.
  await settings.setAudioBackends({ playbackBackend: 'alsa' })
  const before = { ...choices }
  const wanted = { inputDeviceId: 'camera', outputDeviceId: 'headset' }
  await expect(settings.applyAudioSettings(wanted)).rejects.toThrow('„camera“ lässt sich nicht öffnen')
  await waitForDevices('mouth', 'ears')
  expect(choices).toEqual(before)

  microphone.ready = Promise.resolve()
  expect(await settings.applyAudioSettings({ ...wanted, playbackBackend: 'auto' })).toEqual({
    restarted: true,
  })
  await waitForDevices('camera', 'headset')
  await allSaved()
  expect(settings.getPersistedAudioPreferences()).toMatchObject({ ...wanted, storedOnDisk: true })
})

test('settings wait for an engine, and for speakers', async () => {
  const { settings, controller, pulse, waitForDevices } = await openSettings()
  await controller.shutdown()
  const headset = pulse.plugOutput('headset')
  const wanted = { inputDeviceId: 'default', outputDeviceId: 'headset' }
  expect(await settings.applyAudioSettings(wanted)).toEqual({ restarted: true })
  await waitForDevices('mouth', 'headset')

  pulse.unplug(headset)
  pulse.unplug(pulse.ears)
  expect(await settings.applyAudioSettings(wanted)).toEqual({ restarted: false })
  pulse.plugOutput('headset')
  await waitForDevices('mouth', 'headset')
})

test('people choose among the devices of a backend before it is used', async () => {
  const { settings, broadcast, plugCard, waitForDevices } = await openSettings()
  plugCard('ma-alsa-out:hw:1,0')
  expect(settings.getDevices().outputs).toMatchObject([
    { id: 'ears', label: 'ears (Memory)', outputDefault: true },
  ])
  await settings.setAudioBackends({ playbackBackend: 'alsa' })
  expect(settings.getDevices().outputs).toMatchObject([{ id: 'ma-alsa-out:hw:1,0' }])
  // Whoever shows a list reads it again.
  expect(broadcast).toHaveBeenLastCalledWith('voice.devicesChanged', undefined)
  await waitForDevices('mouth', 'ears')
  await settings.setOutputDevice('ma-alsa-out:hw:1,0')
  await waitForDevices('mouth', 'ma-alsa-out:hw:1,0')
})

test('what the page remembers is taken over, as far as it can be read', async () => {
  const { settings, choices, pulse, waitForDevices } = await openSettings()
  pulse.plugOutput('headset')
  const remembered = { outputDeviceId: 'headset', microphoneVolume: 450, masterVolume: Number.NaN }
  settings.takeStartupPreferences({ ...choices, ...remembered, pushToTalk: false })
  await waitForDevices('mouth', 'headset')
  expect(choices).toMatchObject({ microphoneVolume: 300, masterVolume: 70, pushToTalk: true })
})
