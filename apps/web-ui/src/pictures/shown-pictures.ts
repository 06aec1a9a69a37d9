import type { PictureWish } from './picture-wish.ts'
import { readyPicture } from './ready-picture.ts'

type ShownPicture = {
  url?: string
  bytes: number
  viewers: Set<(url: string) => void>
  end: AbortController
}

/** So many bytes of those that were scrolled out of view. */
const MOST_UNSEEN_BYTES = 50_000_000
/** However small a picture is, keeping track of it takes time. */
const LEAST_BYTES = 100_000

/** Many rows show the same few pictures, and come and go while people scroll: each is made ready once. */
const pictures = new Map<string, ShownPicture>()

export const knownPicture = (wish: PictureWish): string | undefined => pictures.get(keyOf(wish))?.url

/** Has a picture made ready for as long as somebody looks at it, and tells them when it is there. */
export function viewPicture(wish: PictureWish, viewer: (url: string) => void): () => void {
  const key = keyOf(wish)
  const picture = pictures.get(key) ?? load(wish)
  // Those that were seen last stay longest.
  pictures.delete(key)
  pictures.set(key, picture)
  picture.viewers.add(viewer)
  if (picture.url) viewer(picture.url)
  return () => {
    picture.viewers.delete(viewer)
    // The next row with this picture may be drawn in the same moment.
    queueMicrotask(forgetUnseen)
  }
}

const keyOf = (wish: PictureWish) => JSON.stringify(wish)

function load(wish: PictureWish): ShownPicture {
  const picture: ShownPicture = { bytes: 0, viewers: new Set(), end: new AbortController() }
  readyPicture(wish, picture.end.signal).then((ready) => {
    Object.assign(picture, ready)
    for (const viewer of picture.viewers) viewer(ready.url)
  })
  return picture
}

/** One that is missing, or not there yet, gets another chance when it is shown anew. */
function forgetUnseen(): void {
  let unseenBytes = 0
  for (const [key, { bytes, viewers, end }] of [...pictures].reverse()) {
    if (viewers.size > 0) continue
    unseenBytes += Math.max(bytes + key.length, LEAST_BYTES)
    if (bytes > 0 && unseenBytes <= MOST_UNSEEN_BYTES) continue
    pictures.delete(key)
    end.abort()
  }
}
