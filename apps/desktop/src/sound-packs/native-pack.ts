import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { SoundFiles } from '@brondal/shared/sound-packs/records.ts'
import { z } from 'zod'
import { saveWholeFile } from '../files/whole-file.ts'
import { isSoundEventKey, isWelcome, type PackContents } from './contents.ts'
import type { FoundPack } from './found-pack.ts'

const LONGEST_TEXT = 200

/** What a pack.json says, as far as it makes sense. */
const text = z
  .string()
  .transform((text) => text.trim().slice(0, LONGEST_TEXT) || undefined)
  .optional()
  .catch(undefined)
const ManifestSchema = z.looseObject({
  name: text,
  author: text,
  version: text,
  format: z.enum(['ts3', 'folder', 'brd2']).catch('folder'),
  catalogId: text,
  imageFile: text,
})

/** The application's own format: pack.json tells of the pack, and mapping.json which file tells of which event. */
export function loadNativePack(contents: PackContents): FoundPack | undefined {
  const manifest = readManifest(contents)
  const mapping = readMapping(contents)
  if (!manifest || !mapping) return undefined
  const files: SoundFiles = {}
  for (const { key, file } of mapping.map(Object)) {
    if (isSoundEventKey(key) && typeof file === 'string' && file && isWelcome(file)) files[key] = file
  }
  return { ...manifest, files }
}

export function readManifest({ described }: Pick<PackContents, 'described'>) {
  return ManifestSchema.safeParse(parse(described['pack.json'])).data
}

function readMapping({ described }: Pick<PackContents, 'described'>): unknown[] | undefined {
  const mapping = parse(described['mapping.json'])
  return Array.isArray(mapping) ? mapping : undefined
}

/** Writes both files, each only when it would change. What others have noted in them stays there. */
export async function writePackManifest(
  folder: string,
  contents: Pick<PackContents, 'described'>,
  { id, files, ...info }: FoundPack & { id: string },
): Promise<void> {
  const { described } = contents
  const others = readMapping(contents)?.filter((line) => !isSoundEventKey(Object(line).key)) ?? []
  const isSlip =
    (described['pack.json']?.trim() && !readManifest(contents)) ||
    (described['mapping.json']?.trim() && !readMapping(contents))
  // Whoever writes them by hand wants to mend a slip, and not to find everything written anew.
  if (isSlip) throw new Error('pack.json or mapping.json cannot be read')
  const { name, author = '', version = '1.0', format, catalogId, imageFile } = info
  const known = Object(parse(described['pack.json']))
  const manifest = { id, name, author, version, source: 'imported', format, catalogId, imageFile }
  const mapping = [...Object.entries(files).map(([key, file]) => ({ key, file })), ...others]
  await writeChanged('pack.json', { ...known, ...manifest })
  await writeChanged('mapping.json', mapping)

  async function writeChanged(file: 'pack.json' | 'mapping.json', content: object) {
    if (JSON.stringify(content) === JSON.stringify(parse(described[file]))) return
    const text = JSON.stringify(content, null, 2)
    await saveWholeFile(join(folder, file), (target) => pipeline([text], target))
  }
}

function parse(json = ''): unknown {
  try {
    return JSON.parse(json)
  } catch {
    return undefined
  }
}
