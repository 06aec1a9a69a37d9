import { unplayable } from '@brondal/voice-engine/sounds/unplayable.ts'
import { expect, test } from 'vitest'
import type { ControllerCore } from '../contract.ts'
import { createSounds } from './sounds.ts'

test.each([
  {
    error: unplayable('sounds.channelsUnsupported', { channels: 6 }),
    says: 'WAV-Kanäle nicht unterstützt (6)',
  },
  { error: new Error('The other thread has ended.'), says: 'Native-Soundwiedergabe nicht verfügbar' },
])('people read "$says"', async ({ error, says }) => {
  // As it arrives from another thread.
  const engine = { playback_sound: () => Promise.reject(structuredClone(error)) }
  const sounds = createSounds({ engine } as unknown as ControllerCore)
  await expect(sounds.playLocalSoundFile('horn.wav', 1)).rejects.toThrow(says)
})
