import type { SoundCore, Sounds } from '../sound.ts'
import { addTo, createFileSource } from './file-source.ts'
import { openSoundFile } from './sound-file.ts'
import { createTransmission } from './transmission.ts'

/** More at the same time would only drown people out. */
const MAX_SOUNDS = 8

/** Sound files: those that are only heard here, and those that others hear, too. */
export function createSounds(core: SoundCore): Sounds {
  let sounding = 0

  return {
    ...createTransmission(core),

    async playback_sound(path, volume) {
      if (volume <= 0 || sounding === MAX_SOUNDS) return
      sounding += 1
      const end = () => {
        sounding -= 1
      }
      const file = openSoundFile(path)
      try {
        await file.ready
        core.speakers.add(createFileSource({ file, volume, mix: addTo, ended: end }))
      } catch (error) {
        end()
        throw error
      }
    },
  }
}
