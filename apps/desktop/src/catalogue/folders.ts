import { constants } from 'node:fs'
import { copyFile, mkdir, opendir, readdir, realpath, rename, rm, stat } from 'node:fs/promises'
import { basename, dirname, join, relative, sep } from 'node:path'
import { formatBytes } from '@brondal/shared/pack-catalog/format-bytes.ts'
import { Failure } from '../i18n/failure.ts'
import { reasonOf } from '../i18n/system-failure.ts'

type FolderLimits = {
  /** 200 MB, unless said otherwise. */
  mostBytes?: number
  /** 2,000, unless said otherwise. */
  mostFiles?: number
  signal?: AbortSignal
}

/**
 * Looks first, and copies only what is within the limits and doesn't hold the folder that it would be copied to.
 * Follows no links. `to` is new or empty; what broke off leaves nothing of it behind.
 */
export async function copyFolder(from: string, to: string, limits: FolderLimits = {}): Promise<void> {
  const folder = basename(from)
  if (holds(await realpath(from), await realPlaceOf(to))) throw new Failure('folder.holdsTarget', { folder })
  const files = await filesWithin(from, limits)
  await fillFolder(to, async () => {
    for (const file of files) {
      limits.signal?.throwIfAborted()
      await mkdir(dirname(join(to, file)), { recursive: true })
      await copyFile(join(from, file), join(to, file), constants.COPYFILE_FICLONE)
    }
  }).catch((error) => {
    if (error.code === undefined) throw error
    throw new Failure('folder.notCopied', { folder, reason: reasonOf(error) }, { cause: error })
  })
}

/**
 * Moves `fresh` to `place`, on the same drive. What stood there is set aside meanwhile, beside it under a name that
 * begins with a dot, and put back when anything fails.
 */
export async function replaceFolder(fresh: string, place: string): Promise<void> {
  const aside = join(dirname(place), `.${basename(place)}.${Date.now()}.old`)
  const hadOne = await rename(place, aside).then(
    () => true,
    (error) => {
      if (error.code === 'ENOENT') return false
      throw error
    },
  )
  try {
    await rename(fresh, place)
  } catch (error) {
    if (hadOne) await rename(aside, place)
    throw error
  }
  // The new one counts by now.
  if (hadOne) await rm(aside, { recursive: true, force: true }).catch(console.warn)
}

/** Makes a folder, and removes it when `fill` fails. It is never one that holds anything already. */
export async function fillFolder(folder: string, fill: () => Promise<void>): Promise<void> {
  await mkdir(folder, { recursive: true })
  if ((await readdir(folder)).length > 0) throw new Error(`This folder is not empty: ${folder}`)
  try {
    await fill()
  } catch (error) {
    await rm(folder, { recursive: true, force: true })
    throw error
  }
}

/** The paths of all plain files, links left out. Stops at the first one that is too much. */
async function filesWithin(
  root: string,
  { mostBytes = 200 * 1024 ** 2, mostFiles = 2_000, signal }: FolderLimits,
): Promise<string[]> {
  const folder = basename(root)
  const files: string[] = []
  let bytes = 0
  for await (const entry of await opendir(root, { recursive: true })) {
    signal?.throwIfAborted()
    if (!entry.isFile()) continue
    const path = join(entry.parentPath, entry.name)
    files.push(relative(root, path))
    bytes += (await stat(path)).size
    if (files.length > mostFiles) throw new Failure('folder.tooManyFiles', { folder, count: mostFiles })
    if (bytes > mostBytes) throw new Failure('folder.tooLarge', { folder, size: formatBytes(mostBytes) })
  }
  return files
}

const holds = (outer: string, inner: string) => `${inner}${sep}`.startsWith(outer.replace(/[\\/]*$/, sep))

/** Where a path leads that may not be there yet. */
async function realPlaceOf(path: string): Promise<string> {
  return realpath(path).catch(async (error) => {
    if (error.code !== 'ENOENT' || dirname(path) === path) throw error
    return join(await realPlaceOf(dirname(path)), basename(path))
  })
}
