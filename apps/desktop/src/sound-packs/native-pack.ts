import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { SoundFiles } from '@brondal/shared/sound-packs/records.ts'
import { z } from 'zod'
import { saveWholeFile } from '../files/whole-file.ts'
import { isSoundEventKey, type PackContents } from './contents.ts'
import type { FoundPack } from './discover.ts'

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
  const mapping = parse(contents.described['mapping.json'])
  if (!manifest || !Array.isArray(mapping)) return undefined
  const files: SoundFiles = {}
  for (const line of mapping) {
    const { key, file } = Object(line)
    if (isSoundEventKey(key) && typeof file === 'string' && file) files[key] = file
  }
  return { ...manifest, files }
}

export function readManifest({ described }: Pick<PackContents, 'described'>) {
  return ManifestSchema.safeParse(parse(described['pack.json'])).data
}

/** Writes both files, each only when it would change. What others have noted in pack.json stays there. */
export async function writePackManifest(
  folder: string,
  { described }: Pick<PackContents, 'described'>,
  { id, files, ...info }: FoundPack & { id: string },
): Promise<void> {
  const { name, author = '', version = '1.0', format, catalogId, imageFile } = info
  const known = Object(parse(described['pack.json']))
  const manifest = { id, name, author, version, source: 'imported', format, catalogId, imageFile }
  const mapping = Object.entries(files).map(([key, file]) => ({ key, file }))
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
