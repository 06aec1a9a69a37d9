import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { findSoundFile } from './files.ts'

test('a sound is found in its pack, and nothing outside of it', () => {
  expect(existsSync(findSoundFile('speech', 'sound.test.wav'))).toBe(true)
  expect(() => findSoundFile('speech', '../../brand/logo.svg')).toThrow('Sounddatei nicht gefunden')
})
