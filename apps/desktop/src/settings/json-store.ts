import {
  chmodSync,
  closeSync,
  copyFileSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname } from 'node:path'
import { temporaryPathFor } from './temporary-files.ts'

type JsonReadResult =
  { ok: true; data: unknown; source: 'file' | 'backup' } | { ok: false; error: Error; missing: boolean }

/**
 * Reads a settings file, or its backup when the file is gone or broken.
 *
 * Owners of the user's own data say with `holdsData` what a worthwhile file looks like. A file that
 * parses but holds nothing then gives way to a backup that does, before the next save replaces both.
 */
export function readJsonFile(
  path: string,
  holdsData: (data: unknown) => boolean = () => true,
): JsonReadResult {
  const file = tryParseFile(path)
  const backupPath = backupPathFor(path)
  if ('data' in file && !existsSync(backupPath)) refreshBackup(path)
  if ('data' in file && holdsData(file.data)) return { ok: true, data: file.data, source: 'file' }

  const backup = tryParseFile(backupPath)
  if ('data' in backup && (!('data' in file) || holdsData(backup.data))) {
    if ('data' in file) quarantineCorruptJson(path)
    restore(path, backup.data)
    return { ok: true, data: backup.data, source: 'backup' }
  }
  if ('data' in file) return { ok: true, data: file.data, source: 'file' }

  const error = file.error ?? backup.error
  if (!error) return { ok: false, error: new Error('missing'), missing: true }
  console.warn('[settings]', basename(path), 'parse failed (no usable .bak)', codeOf(error))
  return { ok: false, error, missing: false }
}

/**
 * Replaces a settings file in one step: at any moment the old or the new content is there, whole. Everything waits
 * meanwhile, so this is for what a start cannot do without. Later, `saveJson` does the same.
 */
export function writeJsonAtomic(path: string, data: unknown, { pretty = false } = {}): void {
  mkdirSync(dirname(path), { recursive: true })
  const temporary = temporaryPathFor(path)
  try {
    writeFlushed(temporary, jsonText(data, pretty))
    moveInPlace(temporary, path)
  } catch (error) {
    attempt(() => rmSync(temporary, { force: true }))
    throw error
  }
  refreshBackup(path)
}

/** Sets a file that nobody can use aside, and says whether its place is free now. */
export function quarantineCorruptJson(path: string): boolean {
  if (!existsSync(path)) return true
  const aside = corruptPathFor(path)
  try {
    renameSync(path, aside)
  } catch (error) {
    console.warn('[settings] could not quarantine', basename(path), codeOf(error))
    return false
  }
  console.warn('[settings] quarantined corrupt file →', basename(aside))
  return true
}

export const jsonText = (data: unknown, pretty: boolean) =>
  pretty ? `${JSON.stringify(data, null, 2)}\n` : JSON.stringify(data)

export const backupPathFor = (path: string) => `${path}.bak`
const corruptPathFor = (path: string) => `${path}.corrupt.${Date.now()}`

/** A file's data or what is wrong with it; neither when there is no file. */
function tryParseFile(path: string): { data: unknown; error?: undefined } | { error?: Error } {
  try {
    const text = readFileSync(path, 'utf8')
    if (text.trim() === '') return { error: new Error('empty JSON file') }
    return { data: JSON.parse(text) }
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? {} : { error: error as Error }
  }
}

function restore(path: string, data: unknown) {
  console.warn('[settings]', basename(path), 'unreadable — restoring last good .bak')
  try {
    writeJsonAtomic(path, data)
  } catch (error) {
    console.warn('[settings] failed to restore', basename(path), 'from .bak', codeOf(error))
  }
}

function writeFlushed(path: string, text: string) {
  const file = openSync(path, 'w', 0o600)
  try {
    writeFileSync(file, text)
    attempt(() => fsyncSync(file))
  } finally {
    closeSync(file)
  }
}

function moveInPlace(from: string, to: string) {
  try {
    renameSync(from, to)
  } catch {
    // Some Windows setups refuse to replace a file by renaming. The backup covers the moment without one.
    rmSync(to, { force: true })
    renameSync(from, to)
  }
}

function refreshBackup(path: string) {
  const backupPath = backupPathFor(path)
  attempt(() => {
    copyFileSync(path, backupPath)
    chmodSync(backupPath, 0o600)
  })
}

function attempt(step: () => void) {
  try {
    step()
  } catch {
    // Worth trying, but the settings are safe without it.
  }
}

/** For the log. An error's own text may quote the file's content, keys included, or its full path. */
export function codeOf(error: unknown): string {
  if (error instanceof SyntaxError) return 'invalid JSON'
  return (error as NodeJS.ErrnoException).code ?? (error as Error).message
}
