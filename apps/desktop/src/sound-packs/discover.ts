import { basename, extname } from 'node:path'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { ImportedSoundPack, SoundFiles } from '@brondal/shared/sound-packs/records.ts'
import {
  isAudioFile,
  mapLooseWavFiles,
  type PackContents,
  readContents,
  resolvePackFile,
} from './contents.ts'
import type { FoundPack } from './found-pack.ts'
import { loadNativePack, readManifest, writePackManifest } from './native-pack.ts'
import { addressOfPackFile, isImageFile } from './pack-files.ts'
import { readTs3Pack } from './teamspeak-pack.ts'

/** The pack that this folder is, if it is one. Whatever people have changed in it counts from now on. */
export async function discoverPack(folder: string): Promise<ImportedSoundPack | undefined> {
  const id = basename(folder)
  const contents = await readContents(folder, id.replace(/^imported-/, '').replaceAll('-', ' ') || id)
  const found = readTs3Pack(contents) ?? loadNativePack(contents) ?? readLoosePack(contents)
  if (!found) return undefined
  const pack = completePack(contents, found)
  await writePackManifest(folder, contents, { ...pack, id }).catch((error) =>
    // It plays all the same.
    console.warn('[soundpack] not written to', folder, error),
  )
  return importedPack(id, pack)
}

/** What is true of a pack whatever describes it. */
export function completePack(contents: PackContents, found: FoundPack) {
  const manifest = readManifest(contents)
  return {
    ...found,
    name: found.name ?? contents.name,
    files: withLooseFiles(contents, found.files),
    catalogId: manifest?.catalogId,
    imageFile: findPackImage(contents, manifest?.imageFile),
  }
}

/** A file that is called by its event counts where none is named, or the named one is gone. */
function withLooseFiles(contents: PackContents, named: SoundFiles): SoundFiles {
  const loose = mapLooseWavFiles(contents)
  const files: SoundFiles = {}
  for (const key of Object.keys({ ...named, ...loose }) as SoundEventKey[]) {
    const meant = named[key]
    const file = (meant && resolvePackFile(contents, meant)) ?? loose[key] ?? meant
    if (file) files[key] = file
  }
  return files
}

export function importedPack(id: string, pack: ReturnType<typeof completePack>): ImportedSoundPack {
  const { name, author, version, files, catalogId, imageFile } = pack
  const imageUrl = imageFile && addressOfPackFile(id, imageFile)
  return { id, name, author, version, source: 'imported', files, catalogId, imageFile, imageUrl }
}

/** Sound files alone are a pack, too. Those that are called by their event are heard. */
export function readLoosePack({ files }: PackContents): FoundPack | undefined {
  return files.some((file) => isAudioFile(file) && !file.includes('/'))
    ? { format: 'folder', files: {} }
    : undefined
}

function findPackImage({ files }: PackContents, noted = ''): string | undefined {
  if (files.includes(basename(noted))) return basename(noted)
  return files.find((file) => file.toLowerCase().startsWith('pack-image') && isImageFile(extname(file)))
}
