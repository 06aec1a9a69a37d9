import { randomUUID } from 'node:crypto'
import { copyFile, mkdir, readdir, rename, rm, rmdir } from 'node:fs/promises'
import { extname, join, posix } from 'node:path'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { ImportedSoundPack, SoundFiles } from '@brondal/shared/sound-packs/records.ts'
import { replaceFolder } from '../catalogue/contract.ts'
import { Failure } from '../i18n/failure.ts'
import { freeName } from '../i18n/free-name.ts'
import { isAudioFile, type PackContents, readContents } from './contents.ts'
import { completePack, importedPack, readLoosePack } from './discover.ts'
import { inWords, listImported } from './installed.ts'
import { loadNativePack, writePackManifest } from './native-pack.ts'
import { isImageFile, packsFolder } from './pack-files.ts'
import { uniquePackId } from './pack-id.ts'
import { readTs3Pack } from './teamspeak-pack.ts'

/** Such a folder is no pack yet. */
const UNFINISHED = '.new-'

type Origin = {
  /** What the pack is called when it doesn't say so itself. */
  name: string
  /** Of the catalogue. Whatever came from the same entry gives way. */
  catalogId?: string
  /** The path of its picture. */
  image?: Promise<string | undefined>
}

/**
 * Makes a pack of whatever `fill` puts into a folder: its sounds, and nothing else that lies there. It grows beside the
 * other packs, and is one of them only when it is whole.
 */
export async function installPack(
  { name, catalogId, image }: Origin,
  fill: (folder: string) => Promise<void>,
): Promise<ImportedSoundPack> {
  const building = join(packsFolder(), `${UNFINISHED}${randomUUID()}`)
  const [source, fresh] = [join(building, 'source'), join(building, 'pack')]
  try {
    await mkdir(fresh, { recursive: true })
    await fill(source)
    const { folder, contents } = await findPackRoot(source, name)
    const found = findSounds(contents)
    const files = await moveSounds(found.files, folder, fresh)
    const imageFile = await copyImage(await image, fresh)
    const installed = await listImported()
    const old = catalogId ? installed.find((pack) => pack.catalogId === catalogId) : undefined
    const others = installed.filter((pack) => pack !== old).map(({ name }) => name)
    const pack = {
      ...{ ...found, files, catalogId, imageFile },
      name: freeName(found.name, others),
      author: found.author ?? 'Imported',
    }
    const id = old ? old.id : await uniquePackId(pack.name)
    const place = join(packsFolder(), id)
    try {
      await writePackManifest(fresh, { described: {} }, { ...pack, id })
      await replaceFolder(fresh, place)
    } catch (error) {
      if (!old) await rmdir(place).catch(() => {})
      throw error
    }
    return importedPack(id, pack)
  } catch (error) {
    throw inWords(error)
  } finally {
    await rm(building, { recursive: true, force: true }).catch(console.warn)
  }
}

/** The program may have ended while one of them grew. */
export async function removeCutOffPacks(): Promise<void> {
  const names = await readdir(packsFolder()).catch(() => [])
  const cutOff = names.filter((name) => name.startsWith(UNFINISHED))
  await Promise.all(cutOff.map((name) => rm(join(packsFolder(), name), { recursive: true, force: true })))
}

/** Archives often hold a folder that holds the pack. */
async function findPackRoot(source: string, name: string) {
  const contents = await readContents(source, name)
  const holdsPack = (files: string[]) =>
    files.includes('settings.ini') || files.includes('pack.json') || files.some(isAudioFile)
  const inFolders = Map.groupBy(contents.files, (file) => (file.includes('/') ? file.split('/')[0]! : ''))
  if (holdsPack(inFolders.get('') ?? [])) return { folder: source, contents }
  for (const [folder, files] of inFolders) {
    const isPack = folder && holdsPack(files.map((file) => file.slice(folder.length + 1)))
    if (isPack)
      return { folder: join(source, folder), contents: await readContents(join(source, folder), name) }
  }
  return { folder: source, contents }
}

function findSounds(contents: PackContents) {
  const described = [loadNativePack, readTs3Pack, readLoosePack].flatMap((read) => read(contents) ?? [])
  const packs = described.map((found) => completePack(contents, found))
  const isThere = (file: string) => isAudioFile(file) && contents.files.includes(file)
  for (const pack of packs) {
    const sounds = Object.entries(pack.files).filter(([, file]) => isThere(file))
    if (sounds.length > 0) return { ...pack, files: Object.fromEntries(sounds) as SoundFiles }
  }
  if (packs.length === 0) throw new Failure('soundpack.notAPack')
  throw new Failure(contents.files.some(isAudioFile) ? 'soundpack.noSounds' : 'soundpack.filesMissing')
}

/** All lie side by side then. Of two with the same name, the second one keeps that of its folder. */
async function moveSounds(files: SoundFiles, from: string, to: string): Promise<SoundFiles> {
  const names = new Map<string, string>()
  for (const file of new Set(Object.values(files))) {
    const name = posix.basename(file)
    const isTaken = names.values().some((taken) => taken.toLowerCase() === name.toLowerCase())
    names.set(file, isTaken ? file.replaceAll('/', '-') : name)
    await rename(join(from, file), join(to, names.get(file)!))
  }
  const keys = Object.keys(files) as SoundEventKey[]
  return Object.fromEntries(keys.map((key) => [key, names.get(files[key]!)]))
}

/** The pack's own picture. Answers what it is called there. */
export async function copyImage(image: string | undefined, folder: string): Promise<string | undefined> {
  if (!image || !isImageFile(image)) return undefined
  const name = `pack-image${extname(image)}`
  await copyFile(image, join(folder, name))
  return name
}
