// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { connectBridge } from '../testing/bridge.ts'
import { connectSoundDevices } from '../testing/sound-devices.ts'
import { applyAudioProfile, loadAudioProfiles } from './profiles.ts'

test('a profile holds after the next start, and leaves people their microphone and threshold', async () => {
  connectSoundDevices()
  const { invoke } = connectBridge()
  writeSetting('brondal.settings.audio.inputDeviceId', 'headset')
  writeSetting('brondal.settings.audio.activationThreshold', 32)
  await applyAudioProfile(loadAudioProfiles().find(({ id }) => id === 'vad')!)
  expect(invoke).toHaveBeenCalledExactlyOnceWith('voice.setVoiceActivation', {
    ...{ enabled: true, pushToTalk: false, threshold: 32 },
  })
  expect([
    readSetting('brondal.settings.audio.inputDeviceId'),
    readSetting('brondal.settings.audio.voiceActivation'),
    readSetting('brondal.settings.audio.pushToTalk'),
  ]).toEqual(['headset', true, false])
})
