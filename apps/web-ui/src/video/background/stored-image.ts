/*
 * Turns an image file into a JPEG data URL of at most 1920 by 1080, and such a URL back into a
 * bitmap. Both ways share one decoding step, which replaces the browser's error with a translated
 * text and keeps the original as its cause.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../../i18n/language.ts'

const MAX_WIDTH = 1920
const MAX_HEIGHT = 1080

/** Makes an image of people small enough to be remembered. */
export async function imageFileToStoredDataUrl(file: Blob): Promise<string> {
  const image = await decode(file, 'video.imageUnreadable')
  // The 1 keeps small images from being enlarged. 4000 by 3000 gives min(1, 0.48, 0.36), so it
  // becomes 1440 by 1080.
  const scale = Math.min(1, MAX_WIDTH / image.width, MAX_HEIGHT / image.height)
  const width = Math.max(1, Math.round(image.width * scale))
  // Thin images would round to nothing: 10000 by 2 gives a height of 0.384, and an empty canvas
  // cannot become a blob.
  const height = Math.max(1, Math.round(image.height * scale))
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')!.drawImage(image, 0, 0, width, height)
  image.close()
  return readAsDataUrl(await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.88 }))
}

export const loadBackgroundImage = async (dataUrl: string): Promise<ImageBitmap> =>
  decode(await (await fetch(dataUrl)).blob(), 'video.backgroundImageFailed')

const decode = (image: Blob, failure: TextKey): Promise<ImageBitmap> =>
  createImageBitmap(image).catch((error) => {
    throw new Error(t(failure), { cause: error })
  })

function readAsDataUrl(image: Blob): Promise<string> {
  const reader = new FileReader()
  return new Promise((resolve, reject) => {
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(image)
  })
}
