/*
 * Checks how chosen devices and backends reach the engine and the stored choices, on a sound
 * system made for tests. A test opens its own voice, plugs or unplugs devices, and waits until the
 * expected input and output are open. `mouth` and `ears` are what opens while nothing else is
 * chosen.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { allSaved } from '../settings/save-json.ts'
import { applyAudioSettings, getDevices, setAudioBackends, setOutputDevice } from './apply-settings.ts'
import { shutdown } from './controller/lifecycle.ts'
import { plugCard, refuse, waitForDevices } from './devices/testing.ts'
import { getPersistedAudioPreferences, takeStartupPreferences } from './preferences.ts'
import { openTestVoice } from './testing.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
beforeEach(() => {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
})

test('of two headsets with one name, people get the one that they choose', async () => {
  const opened = await openTestVoice()
  const { voice, pulse } = opened
  const { choices } = voice
  // Both carry the same name, so the id alone can tell them apart.
  for (const id of ['left', 'right']) pulse.plugOutput(id).name = 'Gaming Headset'
  await setOutputDevice(voice, { id: 'right', name: 'Gaming Headset' })
  await waitForDevices(opened, 'mouth', 'right')
  // Switching back matters: a search by name could find the right one once by chance, but not both
  // times.
  await setOutputDevice(voice, { id: 'left', name: 'Gaming Headset' })
  await waitForDevices(opened, 'mouth', 'left')
  expect(choices).toMatchObject({ outputDeviceId: 'left', outputDeviceName: 'Gaming Headset' })
})

test('settings that cannot be applied change nothing', async () => {
  const opened = await openTestVoice()
  const { voice, pulse } = opened
  const { choices } = voice
  pulse.plugOutput('headset')
  const microphone = pulse.plugInput('camera')
  // Just the microphone refuses. The headset could be opened, yet it must not be taken over alone.
  microphone.ready = refuse('Device unavailable')
  // Looking through other sound cards is no choice yet.
  await setAudioBackends(voice, { playbackBackend: 'alsa' })
  // A copy, because `choices` is changed in place: compared with itself it would pass whatever
  // happened.
  const before = { ...choices }
  const wanted = { inputDeviceId: 'camera', outputDeviceId: 'headset' }
  // The German message says that the camera cannot be opened.
  await expect(applyAudioSettings(voice, wanted)).rejects.toThrow('„camera“ lässt sich nicht öffnen')
  await waitForDevices(opened, 'mouth', 'ears')
  expect(choices).toEqual(before)

  // The same wish succeeds once the microphone opens, so the failed attempt has left nothing in
  // the way.
  microphone.ready = Promise.resolve()
  expect(await applyAudioSettings(voice, { ...wanted, playbackBackend: 'auto' })).toEqual({
    restarted: true,
  })
  await waitForDevices(opened, 'camera', 'headset')
  // Preferences are written in the background, and `storedOnDisk` is expected once that is done.
  await allSaved()
  expect(getPersistedAudioPreferences(voice)).toMatchObject({ ...wanted, storedOnDisk: true })
})

test('settings wait for an engine, and for speakers', async () => {
  const opened = await openTestVoice()
  const { voice, pulse } = opened
  // Applying settings has to start the engine again after it was shut down.
  await shutdown(voice.controller)
  const headset = pulse.plugOutput('headset')
  const wanted = { inputDeviceId: 'default', outputDeviceId: 'headset' }
  expect(await applyAudioSettings(voice, wanted)).toEqual({ restarted: true })
  await waitForDevices(opened, 'mouth', 'headset')

  pulse.unplug(headset)
  // Now no output is left. The wish is accepted without an error, but `restarted` is false as
  // nothing can be heard.
  pulse.unplug(pulse.ears)
  expect(await applyAudioSettings(voice, wanted)).toEqual({ restarted: false })
  pulse.plugOutput('headset')
  // The headset opens when it is plugged in again, without another call from here.
  await waitForDevices(opened, 'mouth', 'headset')
})

test('people choose among the devices of a backend before it is used', async () => {
  const opened = await openTestVoice()
  const { voice } = opened
  plugCard(opened, 'ma-alsa-out:hw:1,0')
  // The ALSA card is plugged in already but stays out of the list until its backend is chosen.
  expect(getDevices(voice).outputs).toMatchObject([
    { id: 'ears', label: 'ears (Memory)', outputDefault: true },
  ])
  await setAudioBackends(voice, { playbackBackend: 'alsa' })
  expect(getDevices(voice).outputs).toMatchObject([{ id: 'ma-alsa-out:hw:1,0' }])
  // Whoever shows a list reads it again.
  expect(opened.events.at(-1)).toEqual({ event: 'voice.devicesChanged', payload: undefined })
  // The list has changed, but sound still goes through the old device until somebody picks a new
  // one.
  await waitForDevices(opened, 'mouth', 'ears')
  await setOutputDevice(voice, 'ma-alsa-out:hw:1,0')
  await waitForDevices(opened, 'mouth', 'ma-alsa-out:hw:1,0')
})

test('what the page remembers is taken over, as far as it can be read', async () => {
  const opened = await openTestVoice()
  const { voice, pulse } = opened
  const { choices } = voice
  pulse.plugOutput('headset')
  // 450 is cut to 300, and `NaN` leaves the volume at 70. The `pushToTalk: false` sent along is
  // expected to end up true.
  const remembered = { outputDeviceId: 'headset', microphoneVolume: 450, masterVolume: Number.NaN }
  takeStartupPreferences(voice, { ...choices, ...remembered, pushToTalk: false })
  await waitForDevices(opened, 'mouth', 'headset')
  expect(choices).toMatchObject({ microphoneVolume: 300, masterVolume: 70, pushToTalk: true })
})
