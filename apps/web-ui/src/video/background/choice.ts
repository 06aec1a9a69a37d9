import { readSetting, removeSetting, useSetting, writeSetting } from '../../settings/settings.ts'
import type { CameraBackgroundMode } from './kinds.ts'

/** What others see behind people. The image is a data URL, and empty without one. */
export type CameraBackground = { mode: CameraBackgroundMode; image: string }

const BG_MODE_KEY = 'brondal.settings.camera.backgroundMode'
const BG_IMAGE_KEY = 'brondal.settings.camera.backgroundImage'

export const useChosenBackground = (): CameraBackground => ({
  mode: useSetting(BG_MODE_KEY),
  image: useSetting(BG_IMAGE_KEY),
})

/** Answers false where there is no room for the image. Then all stays as it was. */
export function saveBackgroundPrefs({ mode, image }: CameraBackground): boolean {
  const before = readSetting(BG_IMAGE_KEY)
  // The image comes first: nobody is to have its mode without it.
  if (image !== before && !keepImage(image)) {
    keepImage(before)
    return false
  }
  writeSetting(BG_MODE_KEY, mode)
  return true
}

function keepImage(image: string): boolean {
  if (image) return writeSetting(BG_IMAGE_KEY, image)
  removeSetting(BG_IMAGE_KEY)
  return true
}
