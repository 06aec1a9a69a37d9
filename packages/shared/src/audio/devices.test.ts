import { expect, test } from 'vitest'
import { isSystemDefaultDeviceId, migrateLegacyAudioDeviceSelection } from './devices.ts'

test('the system default has several ids', () => {
  const ids = [undefined, null, '', ' default ', 'communications', 'Default', 'default:CARD=PCH']
  expect(ids.filter(isSystemDefaultDeviceId)).toEqual([undefined, null, '', ' default ', 'communications'])
})

test.each([
  { id: 'USB Headset_ALSA', platform: 'linux', kept: false },
  { id: 'USB Headset_JACK Audio Connection Kit', platform: 'linux', kept: false },
  { id: 'USB Headset_ALSA', platform: 'win32', kept: true },
  { id: 'USB Headset_alsa', platform: 'linux', kept: true },
  { id: 'USB Headset_PipeWire', platform: 'linux', kept: true },
  { id: 'ma-alsa-in:USB Headset_ALSA', platform: 'linux', kept: true },
])('the choice of "$id" on $platform is kept: $kept', ({ id, platform, kept }) => {
  const selection = { id, name: 'Headset' }
  expect(migrateLegacyAudioDeviceSelection(selection, platform)).toEqual(
    kept ? selection : { id: 'default', name: '', migrated: true },
  )
})
