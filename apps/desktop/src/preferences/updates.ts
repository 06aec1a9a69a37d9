import { join } from 'node:path'
import { type UpdateChannel, UpdateChannelSchema } from '@brondal/shared/updates/records.ts'
import { app } from '@brondal/shell/index.ts'
import { loadAppInfo } from '../application/build-stamp.ts'
import { keptForApplication } from '../application/kept.ts'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'

type UpdatePreferences = { selectedChannel: UpdateChannel }

const DEFAULT_UPDATE_PREFERENCES: UpdatePreferences = { selectedChannel: 'release' }

export const updatePreferencesOf = keptForApplication(({ settingsFolder }) => {
  const preferences = new UpdatePreferencesService(settingsFolder)
  // Whoever installs a beta first goes on with betas. It is kept: others get one only because nothing is released yet.
  if (!preferences.hasStoredPreference() && app.isPackaged) preferences.setChannel(channelOfBuild())
  return preferences
})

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

  async setChannel(channel: unknown): Promise<UpdateChannel> {
    const selectedChannel = normalizeUpdateChannel(channel)
    if (this.#wasStored && selectedChannel === this.getChannel()) return selectedChannel
    this.#current = { selectedChannel }
    // One that cannot be written holds for this run.
    await saveJson(this.#path, this.#current).catch(() => {})
    return selectedChannel
  }
}

function normalizeUpdateChannel(value: unknown): UpdateChannel {
  const text = typeof value === 'string' ? value.trim().toLowerCase() : value
  return UpdateChannelSchema.catch(DEFAULT_UPDATE_PREFERENCES.selectedChannel).parse(text)
}

function channelOfBuild(): string | undefined {
  try {
    return loadAppInfo().clientChannel
  } catch {
    return undefined
  }
}
