import { once } from 'node:events'
import http, { type IncomingMessage } from 'node:http'
import https from 'node:https'
import { isIP } from 'node:net'
import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import { isInner } from '@brondal/shared/connect/inner-networks.ts'
import { addressesOf } from '@brondal/shared/connect/look-up.ts'
import { videoSite } from '@brondal/shared/watch-together/addresses.ts'
import { Failure } from '../i18n/failure.ts'
import { pictureType } from './picture-type.ts'

const MOST_BYTES = 10 * 1024 ** 2
/** The largest photos of a telephone take as many. */
const MOST_BYTES_OF_PHOTO = 50 * 1024 ** 2
/** However many are on their way. */
const MOST_BYTES_TOGETHER = 300 * 1024 ** 2
const WITHIN_MS = 15_000
const MOST_HOPS = 10
/** What a server says of how long its picture may be kept. */
const KEEPING = ['cache-control', 'expires', 'etag', 'last-modified']

/** Many servers would send AVIF to a browser, which is none of those that we show. */
const KINDS = 'image/webp,image/*;q=0.8'

type PictureQuestion = {
  headers: Record<string, string>
  /** Strangers send nobody into their own network, unless the server that they share is there itself. */
  mayBeInner?: boolean
  /** As large as a photo. */
  mayBeLarge?: boolean
}

/** A picture that lies where strangers say. Fails with all that is none, is too large or takes too long. */
export async function askForPicture(address: string, question: PictureQuestion): Promise<Response> {
  const picture = await follow(new URL(address), question, AbortSignal.timeout(WITHIN_MS))
  const { statusCode: status = 0, headers: said } = picture
  const headers = new Headers(KEEPING.flatMap((name) => (said[name] ? [[name, String(said[name])]] : [])))
  if (status === 304) {
    picture.resume()
    return new Response(null, { status, headers })
  }
  const bytes =
    status === 200
      ? await readWhole(picture, question.mayBeLarge ? MOST_BYTES_OF_PHOTO : MOST_BYTES)
      : undefined
  const type = bytes && pictureType(bytes, { mayBeDrawing: true, mayBeLarge: question.mayBeLarge })
  if (type === 'image/svg+xml' && !isOurService(new URL(address))) throw new Failure('pictures.drawing')
  if (!type) {
    picture.destroy()
    throw new Error(`${status} ${said['content-type']}`)
  }
  headers.set('content-type', type)
  return new Response(bytes, { headers })
}

let bytesTogether = 0

async function readWhole(picture: IncomingMessage, mostBytes: number): Promise<Buffer<ArrayBuffer>> {
  const pieces: Buffer[] = []
  const announced = Number(picture.headers['content-length'] ?? 0)
  let bytes = 0
  try {
    for await (const piece of picture) {
      bytes += piece.length
      bytesTogether += piece.length
      if (Math.max(bytes, announced) > mostBytes || bytesTogether > MOST_BYTES_TOGETHER)
        throw new Failure('pictures.tooLarge')
      pieces.push(piece)
    }
    return Buffer.concat(pieces)
  } finally {
    bytesTogether -= bytes
  }
}

async function follow(
  url: URL,
  { headers, mayBeInner = false }: PictureQuestion,
  signal: AbortSignal,
): Promise<IncomingMessage> {
  for (let hops = 0; ; hops += 1) {
    const answer = await get(url, { headers, mayBeInner: mayBeInner || isOurService(url) }, signal)
    const { statusCode = 0, headers: said, socket } = answer
    const next = statusCode >= 300 && statusCode < 400 && said.location && URL.parse(said.location, url.href)
    if (!next || hops === MOST_HOPS) return answer
    // Whoever has a server at home has strangers on it: what lies outside leads nobody back in.
    mayBeInner &&= isInner(socket.remoteAddress ?? '')
    answer.destroy()
    url = next
  }
}

/** Where accounts and videos come from may be this computer, for whoever tries things out. */
const isOurService = ({ origin }: URL) =>
  [communityUrl(), videoSite(process.env.BRONDAL_VIDEO_SITE).images].some(
    (service) => URL.parse(service)?.origin === origin,
  )

async function get(
  url: URL,
  { headers, mayBeInner }: PictureQuestion & { mayBeInner: boolean },
  signal: AbortSignal,
): Promise<IncomingMessage> {
  const host = url.hostname.replace(/^\[|\]$/g, '')
  const addresses = await addressesOf(host, mayBeInner)
  if (!mayBeInner && addresses.some(isInner)) throw new Error('leads into the own network')
  const request = (url.protocol === 'https:' ? https : http).get(url, {
    agent: false,
    headers: { ...headers, accept: KINDS },
    signal,
    // The connection goes where we have looked: another answer to the same question may lead elsewhere.
    lookup: (_host, _options, found) =>
      found(
        addresses.length > 0 ? null : new Error('unknown host'),
        addresses.map((address) => ({ address, family: isIP(address) })),
      ),
  })
  const [answer] = await once(request, 'response')
  // What breaks off later, its reader hears.
  request.on('error', () => {})
  return answer
}
