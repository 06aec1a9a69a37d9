import { randomUUID } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import {
  type Bookmark,
  BookmarkSchema,
  SaveBookmarkSchema,
} from '@brondal/shared/records/bookmarks-servers.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { quarantineCorruptJson, readJsonFile, writeJsonAtomic } from '../settings/json-store.ts'
import { DEFAULT_BOOKMARK, hasDefaultBookmark, migrateLegacyDefaultBookmark } from './defaults.ts'
import { uniqueBookmarkLabel } from './labels.ts'
import { BookmarkSecrets, type SecretStore } from './secrets.ts'

const BookmarkListSchema = BookmarkSchema.array()
const BOOKMARK_FIELDS = BookmarkSchema.keyof().options

/** The servers that people keep. Every change answers with the whole new list. */
export class BookmarkService {
  readonly #path: string
  readonly #secrets: BookmarkSecrets
  #bookmarks: Bookmark[] = []

  constructor(settingsFolder: string, secretStore: SecretStore) {
    this.#path = join(settingsFolder, 'bookmarks.json')
    this.#secrets = new BookmarkSecrets(secretStore)
    this.load()
    this.ensureDefaultBookmark()
  }

  list(): Bookmark[] {
    return this.#bookmarks.map((bookmark) => ({ ...bookmark }))
  }

  /** Only what the request names is changed, so a field that it names without a value is cleared. */
  save(request: object): Bookmark[] {
    const { id, ...fields } = SaveBookmarkSchema.parse(request)
    this.#put({ ...fields, id: id?.trim() || randomUUID() }, Object.keys(request))
    this.persist()
    return this.list()
  }

  delete(id: string): Bookmark[] {
    this.#bookmarks = this.#bookmarks.filter((bookmark) => bookmark.id !== id)
    this.persist()
    return this.list()
  }

  /** The file is for taking along, so the passwords in it can be read by whoever has it. */
  exportFile(path: string): { count: number } {
    writeFileSync(path, JSON.stringify(this.#bookmarks, null, 2), { mode: 0o600 })
    return { count: this.#bookmarks.length }
  }

  importFile(path: string): Bookmark[] {
    const entries = parseJson(readFileSync(path, 'utf8'))
    if (!Array.isArray(entries)) throw new Failure('bookmarks.invalidFile')
    const taken = entries.filter((entry) => this.#importEntry(entry))
    if (taken.length === 0) throw new Failure('bookmarks.noneInFile')
    this.persist()
    return this.list()
  }

  load(): void {
    const file = readJsonFile(this.#path, (data) => isBookmarkList(data) && data.length > 0)
    if (file.ok && isBookmarkList(file.data)) {
      this.#bookmarks = BookmarkListSchema.parse(file.data).map((stored) => this.#secrets.open(stored))
      return
    }
    if (file.ok || !file.missing) quarantineCorruptJson(this.#path)
    this.#bookmarks = []
  }

  persist(): void {
    const stored = this.#bookmarks.map((bookmark) => this.#secrets.seal(bookmark))
    writeJsonAtomic(this.#path, stored, { pretty: true })
  }

  ensureDefaultBookmark(): void {
    const hasMoved = migrateLegacyDefaultBookmark(this.#bookmarks)
    const isMissing = !hasDefaultBookmark(this.#bookmarks)
    if (isMissing) this.#bookmarks.unshift({ ...DEFAULT_BOOKMARK, id: randomUUID() })
    if (!hasMoved && !isMissing) return
    try {
      this.persist()
    } catch (error) {
      // The bookmarks are there all the same, and the next change tries again.
      console.warn('[settings] bookmarks not saved at start:', (error as NodeJS.ErrnoException).code)
    }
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
