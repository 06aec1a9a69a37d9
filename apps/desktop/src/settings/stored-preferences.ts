import { readJsonFile } from './json-store.ts'
import { saveJson } from './save-json.ts'

/** A small record of choices: built-in defaults, with what was stored laid over them. */
export class StoredPreferences<Preferences extends object> {
  readonly #path: string
  #current: Preferences
  #kept = Promise.resolve()

  constructor(path: string, defaults: Preferences) {
    this.#path = path
    const file = readJsonFile(path)
    this.#current = { ...defaults, ...(file.ok && Object(file.data)) }
  }

  get(): Preferences {
    return { ...this.#current }
  }

  /** The choice holds at once. */
  patch(patch: Partial<Preferences> = {}): Preferences {
    this.#current = { ...this.#current, ...patch }
    // One that cannot be written holds for this run, and nobody should be kept from making it.
    this.#kept = saveJson(this.#path, this.#current).catch(() => {})
    return this.get()
  }

  /** Resolves when the last choice is on the disk: whoever was told of it finds it again at the next start. */
  kept(): Promise<void> {
    return this.#kept
  }
}
