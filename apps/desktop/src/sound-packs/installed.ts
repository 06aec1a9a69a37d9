/*
 * Lists, deletes and creates the packs that lie as folders under `packsFolder()`. Nothing is
 * cached: names for new packs are checked against a fresh listing, so a change on disk counts at
 * once. Errors of the disk become a `Failure` with a reason when a folder is created, and
 * `install.ts` uses the same translation.
 */
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { ImportedSoundPack } from '@brondal/shared/sound-packs/records.ts'
import { compareNames } from '../i18n/compare-names.ts'
import { Failure } from '../i18n/failure.ts'
import { freeName } from '../i18n/free-name.ts'
import { reasonOf } from '../i18n/system-failure.ts'
import { discoverPack } from './discover.ts'
import { exists, isSafePackId, packsFolder } from './pack-files.ts'
import { uniquePackId } from './pack-id.ts'

/** Every folder is looked at anew: people change their packs in their file manager. */
export async function listImported(): Promise<ImportedSoundPack[]> {
  await mkdir(packsFolder(), { recursive: true })
  // Names with a leading dot drop out here, and with them the `.new-` folders of packs that are
  // still being built.
  const ids = (await readdir(packsFolder())).filter(isSafePackId)
  const packs = await Promise.all(
    ids.map((id) =>
      discoverPack(join(packsFolder(), id)).catch((error) => {
        // One that cannot be read hides no other.
        if (error.code !== 'ENOTDIR') console.warn('[soundpack] failed to read', id, error)
      }),
    ),
  )
  return packs.filter((pack) => pack !== undefined).sort((a, b) => compareNames(a.name, b.name))
}

export async function deletePack(packId: string): Promise<void> {
  const folder = join(packsFolder(), packId)
  // The id has to be checked before anything is removed: `.` would join to the packs folder
  // itself, and the recursive `rm` would take all packs with it.
  if (!isSafePackId(packId) || !(await exists(folder))) throw new Failure('soundpack.notFound')
  await rm(folder, { recursive: true })
}

const LONGEST_NAME = 60

/** An empty pack, which people fill with files. */
export async function createFolder(name: string): Promise<{ path: string; id: string }> {
  // A line break in the name would start a new line in settings.ini, so each run of white space
  // becomes one space.
  const wanted = name.replace(/\s+/g, ' ').trim().slice(0, LONGEST_NAME)
  try {
    const others = (await listImported()).map(({ name }) => name)
    const label = freeName(wanted, others)
    const id = await uniquePackId(label)
    const path = join(packsFolder(), id)
    // `uniquePackId` has already made the folder. If the template cannot be written, the folder
    // goes again, and the first error is the one that is passed on.
    await writeFile(join(path, 'settings.ini'), template(label)).catch(async (error) => {
      await rm(path, { recursive: true, force: true }).catch(console.warn)
      throw error
    })
    return { path, id }
  } catch (error) {
    throw inWords(error)
  }
}

/** People read what the disk has refused. */
export function inWords(error: unknown): unknown {
  // Node sets `syscall` on errors of the system. A `Failure` has none here and passes through
  // unchanged.
  const isOfDisk = (error as NodeJS.ErrnoException).syscall !== undefined
  return isOfDisk ? new Failure('soundpack.notSaved', { reason: reasonOf(error) }, { cause: error }) : error
}

const template = (label: string) => `[info]
name     = ${label}
version  = 1.0
author   = 

[soundfiles]
# TS3-style: KEY = play("file.wav")
# Or drop WAVs named like connection.connected.wav
SPECIAL_SOUND_TEST = play("testsound.wav")
`
