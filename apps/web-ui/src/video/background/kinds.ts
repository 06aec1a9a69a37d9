/*
 * Says how stored text becomes the mode and the image of the camera background.
 */
import { type Kind, oneOf } from '../../settings/kinds.ts'

export const CAMERA_BACKGROUND_MODES = ['off', 'blur', 'image'] as const
export type CameraBackgroundMode = (typeof CAMERA_BACKGROUND_MODES)[number]

const known = oneOf(CAMERA_BACKGROUND_MODES, 'off')

/** Once there was only a switch for the blur. */
export const backgroundMode: Kind<CameraBackgroundMode> = {
  ...known,
  read: (stored) => (stored === 'true' ? 'blur' : known.read(stored)),
}

export const imageDataUrl: Kind<string> = {
  ...{ byDefault: '', write: String },
  // Any other text, even an empty one, counts as no stored image.
  read: (stored) => (stored.startsWith('data:image/') ? stored : undefined),
}
