import { access, mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { z } from 'zod'
import { temporaryPathFor } from '../settings/temporary-files.ts'

export type CachedImage = { path: string; contentType: string; url: string }

const FETCH_TIMEOUT_MS = 20_000
const MAX_BYTES = 5 * 1024 * 1024
const REVALIDATE_AFTER_MS = 7 * 24 * 60 * 60 * 1000

const CatalogImageMetaSchema = z.object({
  url: z.url({ protocol: /^https?$/ }),
  contentType: z.string().startsWith('image/'),
  ext: z.enum(['.jpg', '.webp', '.gif', '.svg', '.png']),
  fetchedAt: z.number(),
  etag: z.string().optional(),
  lastModified: z.string().optional(),
})
type CatalogImageMeta = z.infer<typeof CatalogImageMetaSchema>

/** What was downloaded before, however long ago. */
export async function findCached(hash: string): Promise<(CachedImage & CatalogImageMeta) | undefined> {
  try {
    const meta = CatalogImageMetaSchema.parse(
      JSON.parse(await readFile(inFolder(`${hash}.meta.json`), 'utf8')),
    )
    const path = inFolder(hash + meta.ext)
    await access(path)
    return { ...meta, path }
  } catch {
    // Then it is downloaded anew.
    return undefined
  }
}

/** The image as its server has it now, asked once a week. A server that is away costs nobody an image. */
export async function refreshCached(hash: string, url: string): Promise<CachedImage | undefined> {
  const known = await findCached(hash)
  const age = Date.now() - (known?.fetchedAt ?? 0)
  if (known && age >= 0 && age < REVALIDATE_AFTER_MS) return known
  try {
    return await download(hash, url, known)
  } catch (error) {
    console.warn('[catalog-image-cache] fetch failed', url, error)
    return known
  }
}

async function download(
  hash: string,
  url: string,
  known: (CachedImage & CatalogImageMeta) | undefined,
): Promise<CachedImage> {
  const response = await fetch(url, {
    signal: AbortSignal.timeout(FETCH_TIMEOUT_MS),
    headers: {
      Accept: 'image/*,*/*;q=0.8',
      ...(known?.etag && { 'If-None-Match': known.etag }),
      ...(known?.lastModified && { 'If-Modified-Since': known.lastModified }),
    },
  })
  if (response.status === 304 && known) {
    const { path, ...meta } = known
    await keepMeta(hash, { ...meta, fetchedAt: Date.now() })
    return known
  }
  const contentType = imageTypeOf(response, url)
  if (!response.ok || !contentType.startsWith('image/')) {
    await response.body?.cancel()
    throw new Error(`bad answer: ${response.status} ${contentType}`)
  }
  const ext = extensionFromContentType(contentType, url)
  const path = inFolder(hash + ext)
  const bytes = await boundedBytes(response)
  await mkdir(inFolder(''), { recursive: true })
  await replace(path, bytes)
  await keepMeta(hash, {
    url,
    contentType,
    ext,
    fetchedAt: Date.now(),
    etag: response.headers.get('etag')?.trim() || undefined,
    lastModified: response.headers.get('last-modified')?.trim() || undefined,
  })
  if (known && known.ext !== ext) await rm(known.path, { force: true })
  return { path, contentType, url }
}

async function boundedBytes({ body }: Response): Promise<Buffer> {
  const pieces: Uint8Array[] = []
  let size = 0
  for await (const piece of body ?? []) {
    size += piece.length
    if (size > MAX_BYTES) throw new Error('image exceeds size limit')
    pieces.push(piece)
  }
  return Buffer.concat(pieces)
}

const keepMeta = (hash: string, meta: CatalogImageMeta) =>
  replace(inFolder(`${hash}.meta.json`), JSON.stringify(meta))

async function replace(path: string, content: Buffer | string): Promise<void> {
  const temporary = temporaryPathFor(path)
  try {
    await writeFile(temporary, content)
    await rename(temporary, path)
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
}

/** Some servers know no types. Then the address tells what it is. */
function imageTypeOf({ headers }: Response, url: string): string {
  const type = headers.get('content-type')?.toLowerCase() ?? 'image/png'
  if (!/^(?:application|binary)\/octet-stream/.test(type)) return type
  const name = extensionFromContentType(type, url).slice(1)
  return `image/${{ jpg: 'jpeg', svg: 'svg+xml' }[name] ?? name}`
}

function extensionFromContentType(contentType: string, url: string): CatalogImageMeta['ext'] {
  const text = /jpe?g|webp|gif|svg|png/i.exec(contentType)?.[0] ?? extname(new URL(url).pathname)
  const name = text.replace('.', '').toLowerCase()
  const ext = `.${name === 'jpeg' ? 'jpg' : name}`
  return CatalogImageMetaSchema.shape.ext.catch('.png').parse(ext)
}

const inFolder = (name: string) => join(app.getPath('userData'), 'cache/catalog-images', name)
