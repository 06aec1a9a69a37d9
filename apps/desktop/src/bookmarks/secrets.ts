import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import type { SecretStore } from '../settings/secret-store.ts'

const SECRET_FIELDS = ['password', 'channelPassword'] as const
/** Tells an encrypted password from one that an older version has stored as it is. */
const ENCRYPTED = 'encrypted:'

/** Passwords of bookmarks on their way to the file and back: on disk they are encrypted or not there at all. */
export class BookmarkSecrets {
  readonly #store: SecretStore
  /** What the store does not open now, because it is locked or gone. It may open next time. */
  readonly #unreadable = new Map<string, string>()

  constructor(store: SecretStore) {
    this.#store = store
  }

  open(stored: Bookmark): Bookmark {
    const bookmark = { ...stored }
    for (const field of SECRET_FIELDS) {
      const value = stored[field]
      if (!value?.startsWith(ENCRYPTED)) continue
      try {
        bookmark[field] = this.#store.decryptString(Buffer.from(value.slice(ENCRYPTED.length), 'base64'))
      } catch {
        delete bookmark[field]
        this.#unreadable.set(`${stored.id} ${field}`, value)
      }
    }
    return bookmark
  }

  seal(bookmark: Bookmark): Bookmark {
    const stored = { ...bookmark }
    for (const field of SECRET_FIELDS) {
      const password = bookmark[field]
      stored[field] =
        password && this.#store.isEncryptionAvailable()
          ? ENCRYPTED + this.#store.encryptString(password).toString('base64')
          : this.#unreadable.get(`${bookmark.id} ${field}`)
    }
    return stored
  }

  /** What could not be read of a bookmark is not to come back, or only these fields of it. */
  forget(id: string, fields: readonly string[] = SECRET_FIELDS): void {
    for (const field of fields) this.#unreadable.delete(`${id} ${field}`)
  }
}
