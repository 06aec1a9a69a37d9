import type { SecretStore } from '../settings/secret-store.ts'

/** What every part of the program may build on, from the first moment to the last. */
export type Application = {
  settingsFolder: string
  /** There once the system has opened it, which may have to ask the user for a password first. */
  secretStore: Promise<SecretStore>
  /** Aborted when the program ends. */
  ending: AbortSignal
  /** For an end that takes time. All of them begin together, and the program waits a few seconds for them at most. */
  atEnd(end: () => Promise<unknown>): void
  /** For people who want to end the program: every subject may ask them something first. */
  quit(): Promise<void>
}
