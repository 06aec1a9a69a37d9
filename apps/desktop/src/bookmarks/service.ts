import { randomUUID } from 'node:crypto'
import { readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Bookmark, BookmarkSchema, SaveBookmarkSchema } from '@brondal/shared/bookmarks/records.ts'
import { connectionHostKey } from '@brondal/shared/connect/host-port.ts'
import { keptForApplication } from '../application/kept.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { identitiesOf } from '../identity/identity-service.ts'
import type { StoredIdentity } from '../protocol/identity/ts-identity.ts'
import { quarantineCorruptJson, readJsonFile } from '../settings/json-store.ts'
import { withOwnIds } from '../settings/own-ids.ts'
import { saveJson } from '../settings/save-json.ts'
import type { SecretStore } from '../settings/secret-store.ts'
import { DEFAULT_BOOKMARK, hasDefaultBookmark, migrateLegacyDefaultBookmark } from './defaults.ts'
import { uniqueBookmarkLabel } from './labels.ts'
import { BookmarkSecrets } from './secrets.ts'

const BookmarkListSchema = BookmarkSchema.array()
/** Thousands of bookmarks need less. People may choose a film in its place. */
const LARGEST_FILE = 8 * 1024 * 1024
const BOOKMARK_FIELDS = BookmarkSchema.keyof().options

type KnownIdentity = Pick<StoredIdentity, 'id' | 'uniqueId'>

/** They wait for the secret store. */
export const bookmarksOf = keptForApplication(async (application) => {
  const { settingsFolder, secretStore } = application
  return new BookmarkService(settingsFolder, await secretStore, () => identitiesOf(application).list())
})

/** The servers that people keep. Every change answers with the whole new list, once that is kept. */
export class BookmarkService {
  /** People had a list, which nobody can read any more. */
  isReplaced = false
  readonly #path: string
  readonly #secrets: BookmarkSecrets
  readonly #identities: () => KnownIdentity[]
  #bookmarks: Bookmark[] = []

  constructor(settingsFolder: string, secretStore: SecretStore, identities: () => KnownIdentity[]) {
    this.#path = join(settingsFolder, 'bookmarks.json')
    this.#secrets = new BookmarkSecrets(secretStore)
    this.#identities = identities
    this.load()
    this.ensureDefaultBookmark()
  }

  list(): Bookmark[] {
    const identities = this.#identities()
    for (const bookmark of this.#bookmarks) {
      // One that has gone may come back, with another id.
      const identity = identities.find(({ id }) => id === bookmark.identityId)
      if (identity) bookmark.identityUid = identity.uniqueId
    }
    return this.#bookmarks.map((bookmark) => ({ ...bookmark }))
  }

  /** Only what the request names is changed, so a field that it names without a value is cleared. */
  async save(request: object): Promise<Bookmark[]> {
    const { id, ...fields } = SaveBookmarkSchema.parse(request)
    this.#put({ ...fields, id: id?.trim() || randomUUID() }, Object.keys(request))
    await this.persist()
    return this.list()
  }

  async delete(id: string): Promise<Bookmark[]> {
    this.#bookmarks = this.#bookmarks.filter((bookmark) => bookmark.id !== id)
    this.#secrets.forget(id)
    await this.persist()
    return this.list()
  }

  /** The file is for taking along, so the passwords in it can be read by whoever has it. */
  async exportFile(path: string): Promise<{ count: number }> {
    const bookmarks = this.list()
    await writeFile(path, JSON.stringify(bookmarks, null, 2), { mode: 0o600 })
    return { count: bookmarks.length }
  }

  async importFile(path: string): Promise<Bookmark[]> {
    if ((await stat(path)).size > LARGEST_FILE) throw new Failure('bookmarks.invalidFile')
    const entries = parseJson(await readFile(path, 'utf8'))
    if (!Array.isArray(entries)) throw new Failure('bookmarks.invalidFile')
    const taken = entries.filter((entry) => this.#importEntry(entry))
    if (taken.length === 0) throw new Failure('bookmarks.noneInFile')
    await this.persist()
    return this.list()
  }

  load(): void {
    const file = readJsonFile(this.#path, (data) => isBookmarkList(data) && data.length > 0)
    if (file.ok && isBookmarkList(file.data)) {
      const stored = withOwnIds(BookmarkListSchema.parse(file.data))
      this.#bookmarks = stored.map((bookmark) => this.#secrets.open(bookmark))
      return
    }
    this.isReplaced = file.ok || !file.missing
    if (this.isReplaced) quarantineCorruptJson(this.#path)
    this.#bookmarks = []
  }

  persist(): Promise<void> {
    const stored = this.list().map((bookmark) => this.#secrets.seal(bookmark))
    return saveJson(this.#path, stored, { pretty: true })
  }

  ensureDefaultBookmark(): void {
    if (!DEFAULT_BOOKMARK.address) return
    const hasMoved = migrateLegacyDefaultBookmark(this.#bookmarks)
    const isMissing = !hasDefaultBookmark(this.#bookmarks)
    if (isMissing) this.#bookmarks.unshift({ ...DEFAULT_BOOKMARK, id: randomUUID() })
    // Where that fails, the bookmarks are there all the same, and the next change tries again.
    if (hasMoved || isMissing) void this.persist()
  }

  #importEntry(entry: unknown): boolean {
    const { id, label } = Object(entry)
    const parsed = BookmarkSchema.safeParse({
      ...Object(entry),
      id: isFilled(id) ? id.trim() : randomUUID(),
      label: isFilled(label) ? label : t('bookmarks.unnamed'),
    })
    if (parsed.success) this.#put(parsed.data, ['label', ...Object.keys(Object(entry))])
    return parsed.success
  }

  /** Adds the bookmark, or changes the named fields of the one that has its id. */
  #put(bookmark: Bookmark, namedFields: string[]) {
    const others = this.#bookmarks.filter(({ id }) => id !== bookmark.id).map(({ label }) => label)
    const next = { ...bookmark, label: uniqueBookmarkLabel(bookmark.label, others) }
    const stored = this.#bookmarks.find(({ id }) => id === bookmark.id)
    if (!stored) {
      this.#bookmarks.push(next)
      return
    }
    const changed = BOOKMARK_FIELDS.filter((field) => field !== 'id' && namedFields.includes(field))
    // A password that cannot be read now is for the server that it was typed for, and only until people change it.
    const isMoving =
      changed.includes('address') && connectionHostKey(stored.address) !== connectionHostKey(next.address)
    this.#secrets.forget(bookmark.id, isMoving ? undefined : changed)
    Object.assign(stored, Object.fromEntries(changed.map((field) => [field, next[field]])))
  }
}

/** Undefined for what is no JSON. The parser's own message would show what stands there, passwords included. */
function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

const isBookmarkList = (data: unknown): data is unknown[] => BookmarkListSchema.safeParse(data).success

const isFilled = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''
