import type { SoundCore, Sounds } from '../sound.ts'
import { addTo, createFileSource } from './file-source.ts'
import { openSoundFile } from './sound-file.ts'
import { createTransmission } from './transmission.ts'

/** More at the same time would only drown people out. */
const MAX_SOUNDS = 8

/** Sound files: those that are only heard here, and those that others hear, too. */
export function createSounds(core: SoundCore) {
  const sounding: string[] = []

  return {
    ...createTransmission(core),

    async playback_sound(path, volume, mayOverlap = true) {
      if (volume <= 0 || sounding.length === MAX_SOUNDS) return
      if (!mayOverlap && sounding.includes(path)) return
      sounding.push(path)
      const end = () => void sounding.splice(sounding.indexOf(path), 1)
      const file = openSoundFile(path, 'any')
      try {
        await file.ready
        core.speakers.add(createFileSource({ file, volume, mix: addTo, ended: end }))
      } catch (error) {
        end()
        throw error
      }
    },
  } satisfies Sounds
}
