import { pictureSize } from '@brondal/shared/pictures/picture-size.ts'
import { lane } from './lane.ts'
import { isSmall, type PictureWish } from './picture-wish.ts'

/**
 * Makes the pictures of strangers small before any page draws them: while Chromium unpacks a large one there, all windows
 * stand still. One worker does it for all of them. Each page comes with a port of its own, and each wish with another.
 */
addEventListener('connect', (connected) => {
  const [page] = (connected as MessageEvent).ports
  page!.onmessage = ({ data: wish, ports: [asker] }: MessageEvent<PictureWish>) => void answer(wish, asker!)
})

/** With nothing, where there is no picture. */
async function answer(wish: PictureWish, asker: MessagePort): Promise<void> {
  const noLongerWanted = new AbortController()
  asker.onmessage = () => noLongerWanted.abort()
  const picture = await load(wish, noLongerWanted.signal).catch(() => new Blob())
  asker.postMessage(picture)
}

async function load(wish: PictureWish, signal: AbortSignal): Promise<Blob> {
  const { address, isAsked, isHere } = wish
  const found = await fetch(address, {
    signal,
    credentials: 'include',
    cache: isHere ? 'force-cache' : 'default',
  })
  if (!found.ok) throw new Error(`${found.status}`)
  const picture = await found.blob()
  const size = pictureSize(new Uint8Array(await picture.arrayBuffer()))
  // Drawings are our own, and have none.
  if (!size || isSmall(size, wish)) return picture
  const isQuick = size.width * size.height <= QUICK_PIXELS
  return (isAsked || isQuick ? inTurn : atLeisure)(() => {
    signal.throwIfAborted()
    return shrink(picture, size.type, wish.longest)
  })
}

async function shrink(picture: Blob, type: string, longest: number): Promise<Blob> {
  const whole = await createImageBitmap(type === 'image/jpeg' ? new Blob([picture, END_OF_JPEG]) : picture)
  const scale = Math.min(1, longest / Math.max(whole.width, whole.height))
  const sideOf = (length: number) => Math.max(1, Math.round(length * scale))
  const canvas = new OffscreenCanvas(sideOf(whole.width), sideOf(whole.height))
  // Else a graphics card would get all of the large one.
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.imageSmoothingQuality = 'high'
  context.drawImage(whole, 0, 0, canvas.width, canvas.height)
  whole.close()
  return canvas.convertToBlob({ type, quality: 0.9 })
}

/** A photo that was cut off has lost its own. With one, Chromium unpacks as much as there is. */
const END_OF_JPEG = Uint8Array.of(0xff, 0xd9)
const QUICK_PIXELS = 1_000_000
const inTurn = lane()
/** Large ones that nobody has asked for. Those who change theirs each second get a tenth of the time together. */
const atLeisure = lane({ restsFor: 9 })
