import { join } from 'node:path'
import { type UpdateChannel, UpdateChannelSchema } from '@brondal/shared/records/application.ts'
import { readJsonFile, writeJsonAtomic } from '../settings/json-store.ts'

export type UpdatePreferences = { selectedChannel: UpdateChannel }

export const DEFAULT_UPDATE_PREFERENCES: UpdatePreferences = { selectedChannel: 'release' }

/** Which builds the updater offers. */
export class UpdatePreferencesService {
  readonly #path: string
  readonly #wasStored: boolean
  #current = DEFAULT_UPDATE_PREFERENCES

  constructor(settingsFolder: string) {
    this.#path = join(settingsFolder, 'update-prefs.json')
    const file = readJsonFile(this.#path)
    this.#wasStored = file.ok
    if (file.ok)
      this.#current = { selectedChannel: normalizeUpdateChannel(Object(file.data).selectedChannel) }
  }

  get(): UpdatePreferences {
    return { ...this.#current }
  }

  getChannel(): UpdateChannel {
    return this.#current.selectedChannel
  }

  /** False on a first start, when the build's own channel applies. */
  hasStoredPreference(): boolean {
    return this.#wasStored
  }

  setChannel(channel: unknown): UpdateChannel {
    const selectedChannel = normalizeUpdateChannel(channel)
    if (selectedChannel === this.getChannel()) return selectedChannel
    this.#current = { selectedChannel }
    try {
      writeJsonAtomic(this.#path, this.#current)
    } catch {
      // The choice holds for this run.
    }
    return selectedChannel
  }
}

export function normalizeUpdateChannel(value: unknown): UpdateChannel {
  const text = typeof value === 'string' ? value.trim().toLowerCase() : value
  return UpdateChannelSchema.catch(DEFAULT_UPDATE_PREFERENCES.selectedChannel).parse(text)
}
