import { readFile } from 'node:fs/promises'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { toStandIn } from '@brondal/shell/addresses.ts'
import { Failure } from '../i18n/failure.ts'
import { PAGES_ORIGIN } from '../windows/page-files.ts'
import { PICTURE_KEY } from '../windows/picture-key.ts'
import { askForPicture } from './ask.ts'
import { keptPicture } from './kept.ts'

/** What the page says of itself where the picture lies, as if it asked there. Neither cookies nor referrers go along. */
const PASSED_ON = ['accept-language', 'user-agent', 'if-none-match', 'if-modified-since']
/**
 * It comes from strangers, and this address is one of ours: it stays a picture, whatever else it could be. Only what
 * belongs to our pages can read it.
 */
const ONLY_A_PICTURE = {
  'access-control-allow-origin': toStandIn(PAGES_ORIGIN),
  'access-control-allow-credentials': 'true',
  'x-content-type-options': 'nosniff',
  'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
}

/**
 * A picture from the web, for a page of ours: they load nothing themselves (web-ui/src/pictures/address.ts). `isAtHome`
 * says of a server tab whether its server stands in the reader's own network.
 */
export async function answerPictureRequest(
  { url, headers }: Request,
  isAtHome: (connectionId: string) => boolean,
): Promise<Response> {
  const { pathname, searchParams } = new URL(url)
  const { url: address = '', tab = '', keep, words, large } = Object.fromEntries(searchParams)
  if (pathname !== `/${PICTURE_KEY}`) return new Response('Not found', { status: 404 })
  try {
    const picture = keep
      ? await readKept(address)
      : await askForPicture(address, {
          headers: Object.fromEntries(
            PASSED_ON.flatMap((name) => (headers.get(name) ? [[name, headers.get(name)!]] : [])),
          ),
          mayBeInner: isAtHome(tab),
          mayBeLarge: large !== undefined,
        })
    return forOurPages(picture)
  } catch (error) {
    if (words && error instanceof Failure) return forOurPages(drawWords(error.message))
    // Whoever looks into the page finds out why.
    return new Response(errorMessage(error), { status: 404 })
  }
}

export function forOurPages(picture: Response): Response {
  for (const [name, value] of Object.entries(ONLY_A_PICTURE)) picture.headers.set(name, value)
  return picture
}

/** In whatever room the picture would have had, on a dark or a light page. */
function drawWords(words: string): Response {
  const place = 'x="50%" y="50%" text-anchor="middle" dominant-baseline="middle"'
  const text = `<text ${place} font-family="sans-serif" font-size="13" fill="gray">${words}</text>`
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" height="24">${text}</svg>`
  return new Response(drawing, { headers: { 'content-type': 'image/svg+xml' } })
}

async function readKept(address: string): Promise<Response> {
  const picture = await keptPicture(address)
  if (!picture) throw new Error('not downloaded')
  const headers = { 'content-type': picture.contentType, 'cache-control': 'max-age=604800' }
  return new Response(await readFile(picture.path), { headers })
}
