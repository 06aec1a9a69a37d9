import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { ZipFile } from 'yazl'

export type Entry = { id: string; type: string; name: string; folder: string }

const CATALOGUE = join(import.meta.dirname, '../../catalogue')
/** What an extension says of itself, by its kind. */
const MANIFESTS = { soundpack: 'pack.json', theme: 'theme.json', plugin: 'manifest.json' }

/** One folder each, by its kind. They are read anew each time, so that a change counts at once. */
export async function listEntries(): Promise<Entry[]> {
  const kinds = await Promise.all(
    Object.entries(MANIFESTS).map(([type, manifest]) => entriesOf(type, manifest)),
  )
  return kinds.flat()
}

async function entriesOf(type: string, manifest: string): Promise<Entry[]> {
  const inside = await readdir(join(CATALOGUE, type), { withFileTypes: true }).catch(() => [])
  return Promise.all(
    inside
      .filter((entry) => entry.isDirectory())
      .map(async ({ name: id }) => {
        const folder = join(CATALOGUE, type, id)
        const { name } = JSON.parse(await readFile(join(folder, manifest), 'utf8')) as { name: string }
        return { id, type, name, folder }
      }),
  )
}

/** Sounds hardly get smaller by packing, and so nobody has to wait for it. */
export async function archiveOf({ folder }: Entry): Promise<Buffer> {
  const zip = new ZipFile()
  for (const file of await readdir(folder, { recursive: true, withFileTypes: true })) {
    const path = join(file.parentPath, file.name)
    const inArchive = path.slice(folder.length + 1).replaceAll('\\', '/')
    if (file.isFile()) zip.addFile(path, inArchive, { compress: false })
  }
  zip.end()
  return buffer(zip.outputStream)
}

export const imageOf = ({ folder }: Entry) => readFile(`${folder}.png`)
