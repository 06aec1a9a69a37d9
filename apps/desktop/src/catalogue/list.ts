import { createHash } from 'node:crypto'
import type { PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import type { PackCatalogType } from '@brondal/shared/pack-catalog/types.ts'
import { z } from 'zod'
import { askCommunity, isTimeout } from '../community/ask.ts'
import { Failure } from '../i18n/failure.ts'

const TIMEOUT_MS = 20_000
const MOST_ENTRIES = 2_000
const LONGEST_NAME = 200
const LONGEST_REASON = 500

/** Each field is read for itself: what one service leaves out or writes otherwise costs no entry. */
const ItemSchema = z.object({
  id: z.union([z.string(), z.number()]).optional().catch(undefined),
  name: z.string().trim().min(1),
  type: z.string().optional().catch(undefined),
  download_url: z.string().refine((url) => url.trim()),
  size_bytes: z.unknown().optional(),
  size: z.unknown().optional(),
  image_url: z.string().trim().optional().catch(undefined),
})
type Item = z.infer<typeof ItemSchema>

const AnswerSchema = z.object({
  ok: z.boolean().optional().catch(undefined),
  error: z.string().optional().catch(undefined),
  message: z.string().optional().catch(undefined),
  items: z.array(z.unknown()).catch([]),
})

/**
 * What can be downloaded, as pages see it. The sound packs answer 'soundPacks.listCatalog' with it, and give their
 * packs the pictures that these lack.
 */
export async function listCatalogue(type?: PackCatalogType): Promise<PackCatalogEntry[]> {
  const items = await fetchItems(type)
  return items.slice(0, MOST_ENTRIES).flatMap(readEntry).sort(byName)
}

async function fetchItems(type: PackCatalogType | undefined): Promise<unknown[]> {
  const path = `/api/packs.php${type ? `?type=${type}` : ''}`
  const { status, text } = await askCommunity(path, { withinMs: TIMEOUT_MS }).catch((error) => {
    throw isTimeout(error) ? new Failure('catalogue.tooSlow') : error
  })
  const { ok, error, message, items } = readAnswer(status, text)
  if (status >= 200 && status < 300 && ok !== false) return items
  const reason = (error || message)?.slice(0, LONGEST_REASON)
  throw reason ? new Error(reason) : new Failure('catalogue.failed', { status })
}

function readAnswer(status: number, text: string) {
  try {
    return AnswerSchema.parse(JSON.parse(text.trim() || '{}'))
  } catch (error) {
    throw new Failure('catalogue.invalid', { status }, { cause: error })
  }
}

function readEntry(item: unknown): PackCatalogEntry[] {
  const { data } = ItemSchema.safeParse(item)
  if (!data) return []
  return [
    {
      catalogId: parseCatalogId(data),
      type: normalizeCatalogType(data.type),
      name: data.name.slice(0, LONGEST_NAME),
      downloadUrl: data.download_url.trim(),
      sizeBytes: Math.max(0, Number(data.size_bytes ?? data.size) || 0),
      ...(data.image_url && { imageUrl: data.image_url }),
    },
  ]
}

function parseCatalogId({ id, download_url }: Pick<Item, 'id' | 'download_url'>): string {
  if (String(id ?? '').trim()) return String(id)
  const [, digits] = /[?&]id=(\d+)/i.exec(download_url) ?? []
  return digits ?? createHash('sha1').update(download_url).digest('hex').slice(0, 12)
}

function normalizeCatalogType(type = ''): PackCatalogType {
  const [, word] = /^(plugin|theme)s?$/.exec(type.trim().toLowerCase()) ?? []
  return (word as PackCatalogType | undefined) ?? 'soundpack'
}

const { compare } = new Intl.Collator('de')
const byName = (a: PackCatalogEntry, b: PackCatalogEntry) => compare(a.name, b.name)
