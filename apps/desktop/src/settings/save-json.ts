import { mkdir, open, rename, rm } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { Failure } from '../i18n/failure.ts'
import { reasonOf } from '../i18n/system-failure.ts'
import { backupPathFor, codeOf, jsonText } from './json-store.ts'
import { temporaryPathFor } from './temporary-files.ts'

type Save = { text: string; hasBegun: boolean; landed: Promise<void> }

/** The newest save of each file, until it has landed. */
const openSaves = new Map<string, Save>()
/** What a full disk did not take, by file. */
const refused = new Map<string, string>()

/**
 * Replaces a settings file, while everything else goes on. Resolves once the new content would survive the end of the
 * program: whoever tells people that something is kept waits for that.
 *
 * A file has one write at a time. What comes meanwhile waits, and only the newest of it is written.
 */
export function saveJson(path: string, data: unknown, { pretty = false } = {}): Promise<void> {
  return saveText(path, jsonText(data, pretty))
}

/** For the end of the application: resolves when nothing is left to be written. */
export async function allSaved(): Promise<void> {
  await openSavesEnd()
  // The disk may have room again by now.
  for (const [path, text] of refused) saveText(path, text)
  await openSavesEnd()
}

async function openSavesEnd(): Promise<void> {
  while (openSaves.size > 0) await Promise.allSettled([...openSaves.values()].map(({ landed }) => landed))
}

function saveText(path: string, text: string): Promise<void> {
  const last = openSaves.get(path)
  if (last && !last.hasBegun) {
    last.text = text
    return last.landed
  }
  const save: Save = { text, hasBegun: false, landed: Promise.resolve() }
  save.landed = write(path, save, last?.landed)
  openSaves.set(path, save)
  // Not everybody waits for it, and the log has the reason.
  save.landed.catch(() => {})
  return save.landed
}

async function write(path: string, save: Save, before: Promise<void> | undefined): Promise<void> {
  await before?.catch(() => {})
  save.hasBegun = true
  refused.delete(path)
  try {
    await mkdir(dirname(path), { recursive: true })
    await replaceFile(path, save.text, { isFlushed: true })
    // The file itself is safe by now.
    await replaceFile(backupPathFor(path), save.text, { isFlushed: false }).catch(() => {})
  } catch (error) {
    refused.set(path, save.text)
    console.warn('[settings]', basename(path), 'could not be saved:', codeOf(error))
    throw new Failure('settings.notSaved', { reason: reasonOf(error) }, { cause: error })
  } finally {
    if (openSaves.get(path) === save) openSaves.delete(path)
  }
}

/** At any moment the old or the new content is there, whole. */
async function replaceFile(path: string, text: string, { isFlushed }: { isFlushed: boolean }): Promise<void> {
  const temporary = temporaryPathFor(path)
  try {
    const file = await open(temporary, 'w', 0o600)
    try {
      await file.writeFile(text)
      // Some file systems cannot do it, and keep the content all the same.
      if (isFlushed) await file.sync().catch(() => {})
    } finally {
      await file.close()
    }
    await moveInPlace(temporary, path)
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {})
    throw error
  }
}

async function moveInPlace(from: string, to: string): Promise<void> {
  try {
    await rename(from, to)
  } catch {
    // Some Windows setups refuse to replace a file by renaming. The backup covers the moment without one.
    await rm(to, { force: true })
    await rename(from, to)
  }
}
