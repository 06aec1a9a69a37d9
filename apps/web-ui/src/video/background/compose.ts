import { pictureFromColors } from './colors.ts'
import { type PersonMask, SEGMENT_INTERVAL_MS } from './person-mask.ts'
import { blend, blur, enlarge, newPicture, type Picture, shrink } from './planes.ts'

/** Frames come a little early or late. */
const HALF_A_FRAME_MS = 16
const BLUR_PX = 18
const BLUR_DOWNSAMPLE = 6

/** Puts another background behind the person in each picture of one camera. It changes the picture in its place. */
export function newComposer(person: PersonMask, image?: ImageBitmap) {
  let background = newPicture(0, 0)
  let kept = newPicture(0, 0)
  let lookedAtMs = Number.NEGATIVE_INFINITY

  return async (picture: Picture, atMs: number): Promise<void> => {
    const [{ width, height }] = picture.planes
    const hasOtherSize = background.planes[0].width !== width || background.planes[0].height !== height
    if (hasOtherSize) {
      background = image ? coverWith(image, width, height) : newPicture(width, height)
      kept = newPicture(width, height)
    }
    if (hasOtherSize || atMs - lookedAtMs >= SEGMENT_INTERVAL_MS - HALF_A_FRAME_MS) {
      lookedAtMs = atMs
      if (!image) blurInto(background, picture)
      const mask = await person.find(picture, atMs)
      for (const plane of kept.planes) enlarge(mask, plane)
    }
    blend(picture.bytes, background.bytes, kept.bytes)
  }
}

function blurInto(background: Picture, { planes }: Picture): void {
  for (const [layer, plane] of planes.entries()) {
    const small = shrink(
      plane,
      Math.max(2, Math.floor(plane.width / BLUR_DOWNSAMPLE)),
      Math.max(2, Math.floor(plane.height / BLUR_DOWNSAMPLE)),
    )
    // Colours have half the pixels.
    const width = BLUR_PX / BLUR_DOWNSAMPLE / (layer === 0 ? 1 : 2)
    enlarge(blur(small, width), background.planes[layer]!)
  }
}

/** Fills all of it, and cuts off on both sides what is too much. */
function coverWith(image: ImageBitmap, width: number, height: number): Picture {
  const scale = Math.max(width / image.width, height / image.height)
  const [imageWidth, imageHeight] = [image.width * scale, image.height * scale]
  const context = new OffscreenCanvas(width, height).getContext('2d')!
  context.fillStyle = '#101218'
  context.fillRect(0, 0, width, height)
  context.imageSmoothingQuality = 'high'
  context.drawImage(image, (width - imageWidth) / 2, (height - imageHeight) / 2, imageWidth, imageHeight)
  return pictureFromColors(context.getImageData(0, 0, width, height))
}
