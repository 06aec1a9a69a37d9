import { createHash } from 'node:crypto'
import { access, mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { z } from 'zod'
import { temporaryPathFor } from '../settings/temporary-files.ts'
import { askForPicture } from './ask.ts'

type KeptPicture = { path: string; contentType: string }

const ASKED_AGAIN_AFTER_MS = 7 * 24 * 60 * 60 * 1000
const HEADERS = { 'user-agent': 'Brondal2-Client' }

const MetaSchema = z.object({
  url: z.url({ protocol: /^https?$/ }),
  contentType: z.string().startsWith('image/'),
  ext: z.enum(['.jpg', '.webp', '.gif', '.svg', '.png']),
  fetchedAt: z.number(),
  etag: z.string().optional(),
  lastModified: z.string().optional(),
})
type Meta = z.infer<typeof MetaSchema>

const underWay = new Map<string, Promise<KeptPicture | undefined>>()

/**
 * A picture as a file, which is asked for once a week: one of the catalogue, say. A server that is away costs nobody a
 * picture that was there before. However many want it at once, it is downloaded once. Whoever wants to keep it for good
 * copies it.
 */
export async function keptPicture(address: string): Promise<KeptPicture | undefined> {
  const url = new URL(address)
  url.hash = ''
  const name = createHash('sha1').update(url.href).digest('hex')
  const running = underWay.get(name) ?? refresh(name, url.href).finally(() => underWay.delete(name))
  underWay.set(name, running)
  return running
}

async function refresh(name: string, url: string): Promise<KeptPicture | undefined> {
  const known = await find(name)
  const age = Date.now() - (known?.fetchedAt ?? 0)
  if (known && age >= 0 && age < ASKED_AGAIN_AFTER_MS) return known
  try {
    return await download(name, url, known)
  } catch (error) {
    console.warn('[pictures] not downloaded:', url, error)
    return known
  }
}

async function find(name: string): Promise<(KeptPicture & Meta) | undefined> {
  try {
    const meta = MetaSchema.parse(JSON.parse(await readFile(inFolder(`${name}.meta.json`), 'utf8')))
    const path = inFolder(name + meta.ext)
    await access(path)
    return { ...meta, path }
  } catch {
    // Then it is downloaded anew.
    return undefined
  }
}

async function download(
  name: string,
  url: string,
  known: (KeptPicture & Meta) | undefined,
): Promise<KeptPicture> {
  const response = await askForPicture(url, {
    headers: {
      ...HEADERS,
      ...(known?.etag && { 'if-none-match': known.etag }),
      ...(known?.lastModified && { 'if-modified-since': known.lastModified }),
    },
  })
  if (response.status === 304 && known) {
    const { path, ...meta } = known
    await keepMeta(name, { ...meta, fetchedAt: Date.now() })
    return known
  }
  const { headers } = response
  const contentType = headers.get('content-type') ?? ''
  const ext = extensionOf(contentType)
  const path = inFolder(name + ext)
  const bytes = await response.bytes()
  await mkdir(inFolder(''), { recursive: true })
  await replace(path, bytes)
  await keepMeta(name, {
    url,
    contentType,
    ext,
    fetchedAt: Date.now(),
    etag: headers.get('etag')?.trim() || undefined,
    lastModified: headers.get('last-modified')?.trim() || undefined,
  })
  if (known && known.ext !== ext) await rm(known.path, { force: true })
  return { path, contentType }
}

const keepMeta = (name: string, meta: Meta) => replace(inFolder(`${name}.meta.json`), JSON.stringify(meta))

async function replace(path: string, content: Uint8Array | string): Promise<void> {
  const temporary = temporaryPathFor(path)
  try {
    await writeFile(temporary, content)
    await rename(temporary, path)
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
}

function extensionOf(contentType: string): Meta['ext'] {
  const [name = 'png'] = /jpeg|webp|gif|svg/.exec(contentType) ?? []
  return MetaSchema.shape.ext.parse(`.${name.replace('jpeg', 'jpg')}`)
}

const inFolder = (name: string) => join(app.getPath('userData'), 'cache/catalog-images', name)
