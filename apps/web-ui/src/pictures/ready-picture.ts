import { pictureSize } from '@brondal/shared/pictures/picture-size.ts'
import { isSmall, type PictureWish } from './picture-wish.ts'

/** Longer ones take time to look at. */
const LONGEST_ICON = 50_000

let worker: SharedWorker | undefined

/** A picture as a page can draw it, until the signal ends it. Whoever draws one that isn't there hears of an error. */
export async function readyPicture(
  wish: PictureWish,
  signal: AbortSignal,
): Promise<{ url: string; bytes: number }> {
  if (isSmallIcon(wish)) return { url: wish.address, bytes: wish.address.length }
  worker ??= new SharedWorker(new URL('./picture-worker.ts', import.meta.url), { type: 'module' })
  const { port1, port2 } = new MessageChannel()
  const answer = new Promise<Blob>((resolve) => {
    port1.onmessage = ({ data }) => resolve(data)
  })
  worker.port.postMessage(wish, [port2])
  signal.addEventListener('abort', () => {
    port1.postMessage('no longer wanted')
    port1.close()
  })
  const picture = await answer
  const url = URL.createObjectURL(picture)
  signal.addEventListener('abort', () => URL.revokeObjectURL(url))
  return { url, bytes: picture.size }
}

/** Those of a server come along whole, and most are drawn as they are: they appear at once. */
function isSmallIcon(wish: PictureWish): boolean {
  const { address } = wish
  if (!address.startsWith('data:') || address.length > LONGEST_ICON) return false
  const bytes = atob(address.slice(address.indexOf(',') + 1))
  const size = pictureSize(Uint8Array.from(bytes, (letter) => letter.charCodeAt(0)))
  return size !== undefined && isSmall(size, wish)
}
