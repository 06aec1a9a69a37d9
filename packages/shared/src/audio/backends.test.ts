import { expect, test } from 'vitest'
import { coerceNativeAudioBackendForPlatform } from './backends.ts'

test.each([
  { stored: 'pipewire', platform: 'Linux', used: 'auto' },
  { stored: 'pulse', platform: 'linux', used: 'pulse' },
  { stored: 'dsound', platform: 'win32', used: 'wasapi' },
  { stored: 'alsa', platform: 'win32', used: 'wasapi' },
  { stored: 'wasapi', platform: 'darwin', used: 'coreaudio' },
  { stored: undefined, platform: 'freebsd', used: 'wasapi' },
])('a stored backend $stored is $used on $platform', ({ stored, platform, used }) => {
  expect(coerceNativeAudioBackendForPlatform(stored, platform)).toBe(used)
})
