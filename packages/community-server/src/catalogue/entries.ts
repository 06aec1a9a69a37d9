import { readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { ZipFile } from 'yazl'

export type Entry = { id: string; type: string; name: string; folder: string; archive: Buffer }

const CATALOGUE = join(import.meta.dirname, '../../catalogue')
/** What an extension says of itself, by its kind. */
const MANIFESTS = { soundpack: 'pack.json', theme: 'theme.json', plugin: 'manifest.json' }

type PackedFile = { path: string; bytes: number; mtime: Date }
const packed = new Map<string, { files: string; archive: Buffer }>()
let looking: Promise<Entry[]> | undefined

/**
 * One folder each, by its kind. They are looked at anew each time, so that a change counts at once, but only once for
 * all who ask meanwhile.
 */
export function listEntries(): Promise<Entry[]> {
  looking ??= Promise.all(Object.entries(MANIFESTS).map(([type, manifest]) => entriesOf(type, manifest)))
    .then((kinds) => kinds.flat())
    .finally(() => {
      looking = undefined
    })
  return looking
}

async function entriesOf(type: string, manifest: string): Promise<Entry[]> {
  const inside = await readdir(join(CATALOGUE, type), { withFileTypes: true }).catch(() => [])
  return Promise.all(
    inside
      .filter((entry) => entry.isDirectory())
      .map(async ({ name: id }) => {
        const folder = join(CATALOGUE, type, id)
        const { name } = JSON.parse(await readFile(join(folder, manifest), 'utf8')) as { name: string }
        return { id, type, name, folder, archive: await archiveOf(folder) }
      }),
  )
}

/** Packed once, until a file changes: all who load it get the same bytes. */
async function archiveOf(folder: string): Promise<Buffer> {
  const inside = await readdir(folder, { recursive: true, withFileTypes: true })
  const files = await Promise.all(
    inside
      .filter((entry) => entry.isFile())
      .map(async ({ parentPath, name }) => {
        const path = join(parentPath, name)
        const { size, mtime } = await stat(path)
        return { path, bytes: size, mtime }
      }),
  )
  const known = packed.get(folder)
  if (known?.files === JSON.stringify(files)) return known.archive
  const archive = await pack(folder, files)
  packed.set(folder, { files: JSON.stringify(files), archive })
  return archive
}

/** Sounds hardly get smaller by packing, and so nobody has to wait for it. */
async function pack(folder: string, files: PackedFile[]): Promise<Buffer> {
  const zip = new ZipFile()
  for (const { path, mtime } of files) {
    const inArchive = path.slice(folder.length + 1).replaceAll('\\', '/')
    zip.addBuffer(await readFile(path), inArchive, { compress: false, mtime })
  }
  zip.end()
  return buffer(zip.outputStream)
}

export const imageOf = ({ folder }: Entry) => readFile(`${folder}.png`)
