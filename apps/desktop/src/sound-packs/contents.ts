import { open, opendir } from 'node:fs/promises'
import { basename, join, posix, relative, sep } from 'node:path'
import { SOUND_EVENT_KEYS, type SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { SoundFiles } from '@brondal/shared/sound-packs/records.ts'

/** What lies in a folder that may be a sound pack. */
export type PackContents = {
  /** What people call the folder. */
  name: string
  /** The paths of its files within it, with "/" on every system. */
  files: string[]
  /** The files that describe a pack, where it has them. */
  described: Partial<Record<Description, string>>
}

const DESCRIPTIONS = ['settings.ini', 'pack.json', 'mapping.json'] as const
type Description = (typeof DESCRIPTIONS)[number]

const MOST_FILES = 2_000
const LONGEST_DESCRIPTION = 1024 ** 2

export async function readContents(folder: string, name = basename(folder)): Promise<PackContents> {
  const files: string[] = []
  for await (const entry of await opendir(folder, { recursive: true })) {
    if (entry.isDirectory()) continue
    files.push(relative(folder, join(entry.parentPath, entry.name)).replaceAll(sep, '/'))
    if (files.length === MOST_FILES) break
  }
  const texts = DESCRIPTIONS.filter((file) => files.includes(file)).map(
    async (file) => [file, await readStart(join(folder, file))] as const,
  )
  return { name, files: files.filter(isWelcome), described: Object.fromEntries(await Promise.all(texts)) }
}

async function readStart(path: string): Promise<string> {
  await using file = await open(path)
  const { buffer, bytesRead } = await file.read(
    Buffer.alloc(Math.min((await file.stat()).size, LONGEST_DESCRIPTION)),
  )
  return buffer.toString('utf8', 0, bytesRead)
}

/** Nobody wants to hear that a list is empty, and many old packs say so. macOS adds shadows of all files to archives. */
export const isWelcome = (file: string) => !/whisperlist_is_empty|^__MACOSX\//i.test(file)

/**
 * The file that a pack means, else one of that name at the top of the folder. Many packs were made on Windows, where
 * "sounds\Hello.wav" finds "sounds/hello.WAV".
 */
export function resolvePackFile(
  { files }: Pick<PackContents, 'files'>,
  reference: string,
): string | undefined {
  const path = posix.normalize(reference.trim().replaceAll('\\', '/'))
  const find = (wanted: string) =>
    files.find((file) => file === wanted) ?? files.find((file) => file.toLowerCase() === wanted.toLowerCase())
  return find(path) ?? find(posix.basename(path))
}

const AUDIO = /\.(?:wav|ogg|mp3)$/i
export const isAudioFile = (file: string) => AUDIO.test(file)

/** Files that are called by their event, such as "user.joined.wav", need no list that names them. */
export function mapLooseWavFiles({ files }: Pick<PackContents, 'files'>): SoundFiles {
  const named = files.filter(isAudioFile).map((file) => [file.replace(AUDIO, ''), file] as const)
  return Object.fromEntries(named.filter(([key]) => isSoundEventKey(key)))
}

export const isSoundEventKey = (key: string): key is SoundEventKey =>
  (SOUND_EVENT_KEYS as readonly string[]).includes(key)
