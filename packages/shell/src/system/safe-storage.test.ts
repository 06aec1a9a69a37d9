/*
 * Checks encryption with a key from the secret store, where a shell script stands in for
 * `secret-tool`. Files beside the script hold its entry and its calls, and empty files named
 * `locked` and `missing` switch its behaviour. They outlast each `start`, as a real store outlasts
 * the application.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

/** Keeps one entry in a file beside it, and notes how it was called. */
const SECRET_TOOL = `#!/bin/sh
cd "$(dirname "$0")"
echo "$@" >> calls
[ -e missing ] && exit 1
if [ "$1" = store ]; then
  [ -e locked ] && exit 1
  cat > entry
elif [ -e entry ]; then
  echo "[/1]"
  [ -e locked ] || echo "secret = $(cat entry)"
  echo "created = 2026-01-01 10:00:00"
fi
`

let folder: string
beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'secrets-'))
  writeFileSync(path.join(folder, 'secret-tool'), SECRET_TOOL, { mode: 0o755 })
  vi.stubEnv('PATH', `${folder}${path.delimiter}${process.env.PATH}`)
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

/** What a new start of the application finds. */
async function start() {
  // The module keeps its key and fetches it once, so only a fresh import asks the store again.
  vi.resetModules()
  const { safeStorage } = await import('./safe-storage.ts')
  await safeStorage.ready('Some App')
  return safeStorage
}

describe.runIf(process.platform === 'linux')('the secret store', () => {
  test('gives a text back after a restart, and notices a changed one', async () => {
    // The first search succeeds with no output, which makes the module store a new key. The second
    // start finds that one.
    const encrypted = (await start()).encryptString('Pässwort')
    const storage = await start()
    expect(storage.decryptString(encrypted)).toBe('Pässwort')

    // One flipped bit in the last encrypted byte no longer fits the authentication tag.
    encrypted[encrypted.length - 1]! ^= 1
    expect(() => storage.decryptString(encrypted)).toThrow()
    const key = readFileSync(path.join(folder, 'entry'), 'utf8')
    // The key reaches the tool by standard input, so its arguments must not show it.
    expect(readFileSync(path.join(folder, 'calls'), 'utf8')).not.toContain(key)
  })

  test('keeps its key while it is locked', async () => {
    const encrypted = (await start()).encryptString('text')
    // The entry is still listed, but without its secret line. That reads as locked, and no new key
    // is stored over the old one.
    writeFileSync(path.join(folder, 'locked'), '')
    const locked = await start()
    expect([locked.isEncryptionAvailable(), locked.isLocked()]).toEqual([false, true])
    expect(() => locked.decryptString(encrypted)).toThrow('locked')

    rmSync(path.join(folder, 'locked'))
    expect((await start()).decryptString(encrypted)).toBe('text')
  })

  test('says so when there is none', async () => {
    // Now the search itself fails, which means that there is no store rather than a locked one.
    writeFileSync(path.join(folder, 'missing'), '')
    const storage = await start()
    expect([storage.isEncryptionAvailable(), storage.isLocked()]).toEqual([false, false])
    expect(() => storage.encryptString('text')).toThrow('no secret store')
  })
})
