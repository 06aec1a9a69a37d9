import { readJsonFile, writeJsonAtomic } from '../settings/json-store.ts'

/** A small record of choices: built-in defaults, with what was stored laid over them. */
export class StoredPreferences<Preferences extends object> {
  readonly #path: string
  #current: Preferences

  constructor(path: string, defaults: Preferences) {
    this.#path = path
    const file = readJsonFile(path)
    this.#current = { ...defaults, ...(file.ok && Object(file.data)) }
  }

  get(): Preferences {
    return { ...this.#current }
  }

  patch(patch: Partial<Preferences> = {}): Preferences {
    this.#current = { ...this.#current, ...patch }
    try {
      writeJsonAtomic(this.#path, this.#current)
    } catch {
      // The choice holds for this run, and nobody should be kept from making it.
    }
    return this.get()
  }
}
