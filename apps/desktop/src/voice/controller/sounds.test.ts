/*
 * Checks which German sentence people read when the engine fails to play a sound.
 */
import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { unplayable } from '@brondal/voice-engine/sounds/unplayable.ts'
import { expect, test } from 'vitest'
import { createVoiceController } from './controller.ts'
import { playLocalSoundFile } from './sounds.ts'

// The first message is a key of the sound sentences, and its cause fills in the 6. The second is
// no key, so the general sentence replaces it.
test.each([
  {
    error: unplayable('sounds.channelsUnsupported', { channels: 6 }),
    says: 'WAV-Kanäle nicht unterstützt (6)',
  },
  { error: new Error('The other thread has ended.'), says: 'Native-Soundwiedergabe nicht verfügbar' },
])('people read "$says"', async ({ error, says }) => {
  // As it arrives from another thread.
  const engine: Partial<AudioEngine> = { playback_sound: () => Promise.reject(structuredClone(error)) }
  const controller = createVoiceController(engine as AudioEngine)
  await expect(playLocalSoundFile(controller, 'horn.wav', 1)).rejects.toThrow(says)
})
