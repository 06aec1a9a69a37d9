import { pictureFromColors } from './colors.ts'
import { newPicture, type Picture } from './planes.ts'

/**
 * What a camera gives, as something to calculate with. The picture before takes no new memory: fresh memory costs more than
 * all that is done with it.
 */
export async function readFrame(frame: VideoFrame, before?: Picture): Promise<Picture> {
  const { width, height } = frame.visibleRect!
  if (frame.format !== 'I420' && frame.format !== 'NV12') {
    const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
    context.drawImage(frame, 0, 0, width, height)
    return pictureFromColors(context.getImageData(0, 0, width, height))
  }
  const hasSameSize = before?.planes[0].width === width && before.planes[0].height === height
  const picture = hasSameSize ? before : newPicture(width, height)
  await frame.copyTo(picture.bytes)
  if (frame.format === 'NV12') partColors(picture)
  return picture
}

/** The same moment of the same camera, with another picture. */
export function writeFrame({ bytes, planes: [{ width, height }] }: Picture, frame: VideoFrame): VideoFrame {
  const { timestamp, displayWidth, displayHeight, colorSpace, format } = frame
  const isOwn = format === 'I420' || format === 'NV12'
  return new VideoFrame(bytes, {
    ...{ format: 'I420', codedWidth: width, codedHeight: height, timestamp, displayWidth, displayHeight },
    colorSpace: isOwn ? colorSpace.toJSON() : { matrix: 'smpte170m', fullRange: false },
  })
}

/** Some cameras give both colours of a pixel side by side. */
function partColors({ planes: [{ bytes: brightness }, blueness, redness], bytes }: Picture): void {
  const both = bytes.slice(brightness.length)
  for (let pixel = 0; pixel < blueness.bytes.length; pixel += 1) {
    blueness.bytes[pixel] = both[2 * pixel]!
    redness.bytes[pixel] = both[2 * pixel + 1]!
  }
}
