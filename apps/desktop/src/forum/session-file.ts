import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { errorMessage } from '../protocol/errors.ts'
import type { SecretStore } from '../settings/secret-store.ts'
import { temporaryPathFor } from '../settings/temporary-files.ts'
import { type ForumSession, ForumSessionSchema } from './session.ts'

/** Undefined also for what the store does not open now. The file stays: it may open next time. */
export function readForumSession(path: string, store: SecretStore): ForumSession | undefined {
  try {
    return ForumSessionSchema.parse(JSON.parse(store.decryptString(readFileSync(path))))
  } catch {
    return undefined
  }
}

/** Encrypted or not at all. It is done at once: whoever logs out and quits leaves no key behind. */
export function writeForumSession(path: string, store: SecretStore, session: ForumSession): void {
  if (!store.isEncryptionAvailable()) return
  const temporary = temporaryPathFor(path)
  try {
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(temporary, store.encryptString(JSON.stringify(session)), { mode: 0o600 })
    renameSync(temporary, path)
  } catch (error) {
    console.warn('[forum] the login lasts until the application ends:', errorMessage(error))
    rmSync(temporary, { force: true })
  }
}

export function deleteForumSession(path: string): void {
  rmSync(path, { force: true })
}
