import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { protocol } from '@brondal/shell/protocol.ts'
import { type CachedImage, findCached, refreshCached } from './image-cache.ts'

const CATALOG_IMAGE_SCHEME = 'brd-catalog-img'

/** What pages may ask for, by the name that it has in their addresses. */
const urlByHash = new Map<string, string>()
const inflight = new Map<string, Promise<CachedImage | undefined>>()

/** Under which address pages show the picture of an entry. They never ask its server themselves. */
export function rewriteCatalogItemImageUrl(imageUrl = ''): string | undefined {
  const source = webAddress(imageUrl)
  if (!source) return imageUrl.trim() || undefined
  const hash = hashOf(source)
  urlByHash.set(hash, source)
  return `${CATALOG_IMAGE_SCHEME}://cache/${hash}`
}

/**
 * The picture of a catalogue entry as a file, by the address that the entry names or by the one that pages get. It is
 * downloaded when it isn't there yet; undefined when that fails. Whoever wants to keep it copies it.
 */
export async function cachedCatalogueImage(imageUrl: string): Promise<CachedImage | undefined> {
  const source = webAddress(imageUrl)
  return source ? ensureCached(hashOf(source), source) : imageOfPages(imageUrl)
}

export function registerCatalogImageProtocol(): void {
  protocol.registerSchemesAsPrivileged([{ scheme: CATALOG_IMAGE_SCHEME }])
  protocol.handle(CATALOG_IMAGE_SCHEME, ({ url }) => answerImageRequest(url))
}

export async function answerImageRequest(url: string): Promise<Response> {
  const image = await imageOfPages(url)
  if (!image) return new Response('Not found', { status: 404 })
  const headers = {
    'content-type': image.contentType,
    'cache-control': 'public, max-age=604800',
    // It comes from strangers, and this address is one of ours: it stays an image, whatever else it could be.
    'x-content-type-options': 'nosniff',
    'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
  }
  return new Response(await readFile(image.path), { headers })
}

async function imageOfPages(address: string): Promise<CachedImage | undefined> {
  const [, hash] = /^brd-catalog-img:\/\/[^/]*\/+([\da-f]{40})(?![^/?#])/i.exec(address.trim()) ?? []
  if (!hash) return undefined
  const name = hash.toLowerCase()
  const source = urlByHash.get(name) ?? (await findCached(name))?.url
  return source === undefined ? undefined : ensureCached(name, source)
}

/** However many ask for an image at once, it is downloaded once. */
function ensureCached(hash: string, url: string): Promise<CachedImage | undefined> {
  const running = inflight.get(hash) ?? refreshCached(hash, url).finally(() => inflight.delete(hash))
  inflight.set(hash, running)
  return running
}

const hashOf = (url: string) => createHash('sha1').update(url).digest('hex')

/** As it is asked for. Undefined for everything that is not on the web. */
function webAddress(text: string): string | undefined {
  const url = URL.parse(text.trim())
  if (!url || !/^https?:$/.test(url.protocol)) return undefined
  url.hash = ''
  return url.href
}
