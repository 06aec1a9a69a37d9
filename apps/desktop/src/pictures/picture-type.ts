import { pictureSize } from '@brondal/shared/pictures/picture-size.ts'
import { Failure } from '../i18n/failure.ts'

/** A picture as a page gets it. Undefined for all that is none. */
export function pictureDataUrl(picture: Buffer): string | undefined {
  const type = pictureType(picture)
  return type && `data:${type};base64,${picture.toString('base64')}`
}

/** Whoever unpacks a picture needs up to ten bytes for each. */
const MOST_PIXELS = 50_000_000
/** The largest photos of a telephone have as many. */
const MOST_PIXELS_OF_PHOTO = 120_000_000

const DRAWING = /^\s*<(?:svg|\?xml|!--|!doctype svg)/i

/**
 * What begins like this, whatever its server or its name says. Undefined for all that is no picture. Drawings can repeat
 * themselves for ever, so only our own services show any.
 */
export function pictureType(
  picture: Buffer,
  { mayBeDrawing = false, mayBeLarge = false } = {},
): string | undefined {
  const size = pictureSize(picture)
  const mostPixels = mayBeLarge ? MOST_PIXELS_OF_PHOTO : MOST_PIXELS
  if (size && size.width * size.height > mostPixels) throw new Failure('pictures.tooLarge')
  if (size) return size.type
  return mayBeDrawing && DRAWING.test(picture.toString('latin1', 0, 100)) ? 'image/svg+xml' : undefined
}
