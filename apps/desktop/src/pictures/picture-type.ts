import { Failure } from '../i18n/failure.ts'
import { pixelsOf } from './picture-size.ts'

/** A picture as a page shows it. Undefined for all that is none. */
export function pictureDataUrl(picture: Buffer): string | undefined {
  const type = pictureType(picture)
  return type && `data:${type};base64,${picture.toString('base64')}`
}

/** All pages stand still while Chromium unpacks a picture. A large photo has as many. */
const MOST_PIXELS = 25_000_000

/** AVIF is none of them: its true size stands in the film inside, and Chromium unpacks that whatever the file says. */
const FORMATS = [
  { type: 'image/png', begins: '\x89PNG', pixels: pixelsOf.png },
  { type: 'image/jpeg', begins: '\xff\xd8\xff', pixels: pixelsOf.jpeg },
  { type: 'image/gif', begins: 'GIF8', pixels: pixelsOf.gif },
  { type: 'image/webp', begins: 'RIFF', pixels: pixelsOf.webp },
  { type: 'image/x-icon', begins: '\0\0\x01\0', pixels: pixelsOf.icon },
]
const DRAWING = /^\s*<(?:svg|\?xml|!--|!doctype svg)/i

/**
 * What begins like this, whatever its server or its name says. Undefined for all that is no picture. Drawings can repeat
 * themselves for ever, so only our own services show any.
 */
export function pictureType(picture: Buffer, { mayBeDrawing = false } = {}): string | undefined {
  const start = picture.toString('latin1', 0, 100)
  const format = FORMATS.find(({ begins }) => start.startsWith(begins))
  if (!format) return mayBeDrawing && DRAWING.test(start) ? 'image/svg+xml' : undefined
  let pixels: number
  try {
    pixels = format.pixels(picture)
  } catch {
    return undefined
  }
  if (pixels > MOST_PIXELS) throw new Failure('pictures.tooLarge')
  return format.type
}
