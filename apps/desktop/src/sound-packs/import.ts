/*
 * Turns a chosen path into an imported pack. A path with no folder behind it is unpacked as an
 * archive. A folder that already lies among the packs is read where it is, and any other is copied
 * through `installPack`.
 */
import { basename, extname, join, relative, sep } from 'node:path'
import type { ImportedSoundPack } from '@brondal/shared/sound-packs/records.ts'
import { copyFolder, findChosenFolder, unpackArchive } from '../catalogue/contract.ts'
import { Failure } from '../i18n/failure.ts'
import { discoverPack } from './discover.ts'
import { installPack } from './install.ts'
import { isSafePackId, packsFolder } from './pack-files.ts'

const KINDS = {
  markers: ['.ini', '.json', '.wav'],
  archives: ['.zip', '.ts3_soundpack', ''],
  refusal: 'soundpack.unsupported',
} as const

/** Makes a pack of a folder, of one of its files, or of an archive. */
export async function importPath(path: string): Promise<ImportedSoundPack> {
  const folder = await findChosenFolder(path, KINDS)
  if (!folder) {
    const name = basename(path, extname(path))
    return installPack({ name }, (source) => unpackArchive(path, source))
  }
  return (
    (await findAmongPacks(folder)) ??
    installPack({ name: basename(folder) }, (source) => copyFolder(folder, source))
  )
}

/** What lies there already is no copy of anything. */
async function findAmongPacks(folder: string): Promise<ImportedSoundPack | undefined> {
  // Outside the packs folder the first step is `..`, and for the packs folder itself it is empty.
  // `isSafePackId` refuses both, so the caller goes on to copy. `<packs>/mine/sub` gives `mine`.
  const [id = ''] = relative(packsFolder(), folder).split(sep)
  if (!isSafePackId(id)) return undefined
  const pack = await discoverPack(join(packsFolder(), id))
  if (!pack || Object.keys(pack.files).length === 0) throw new Failure('soundpack.noSoundsYet')
  return pack
}
