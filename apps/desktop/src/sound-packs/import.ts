import { stat } from 'node:fs/promises'
import { basename, dirname, extname, join, relative, sep } from 'node:path'
import type { ImportedSoundPack } from '@brondal/shared/sound-packs/records.ts'
import { copyFolder, unpackArchive } from '../catalogue/contract.ts'
import { Failure } from '../i18n/failure.ts'
import { discoverPack } from './discover.ts'
import { installPack } from './install.ts'
import { isSafePackId, packsFolder } from './pack-files.ts'

/** Each of these stands for the folder that it lies in. */
const FOLDER_MARKER_EXTS = ['.ini', '.json', '.wav']
const ARCHIVE_EXTS = ['.zip', '.ts3_soundpack', '']

/** Makes a pack of a folder, of one of its files, or of an archive. */
export async function importPath(path: string): Promise<ImportedSoundPack> {
  const folder = await folderOf(path)
  if (!folder) {
    const name = basename(path, extname(path))
    return installPack({ name }, (source) => unpackArchive(path, source))
  }
  return (
    (await findAmongPacks(folder)) ??
    installPack({ name: basename(folder) }, (source) => copyFolder(folder, source))
  )
}

/** Undefined for an archive. */
async function folderOf(path: string): Promise<string | undefined> {
  const found = await stat(path).catch(() => undefined)
  if (!found) throw new Failure('soundpack.pathMissing')
  if (found.isDirectory()) return path
  const extension = extname(path).toLowerCase()
  if (FOLDER_MARKER_EXTS.includes(extension)) return dirname(path)
  if (!ARCHIVE_EXTS.includes(extension)) throw new Failure('soundpack.unsupported')
  return undefined
}

/** What lies there already is no copy of anything. */
async function findAmongPacks(folder: string): Promise<ImportedSoundPack | undefined> {
  const [id = ''] = relative(packsFolder(), folder).split(sep)
  if (!isSafePackId(id)) return undefined
  const pack = await discoverPack(join(packsFolder(), id))
  if (!pack || Object.keys(pack.files).length === 0) throw new Failure('soundpack.noSoundsYet')
  return pack
}
