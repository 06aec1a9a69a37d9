import { join } from 'node:path'
import { DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import type { StatusBarDisplayPreferences } from '@brondal/shared/preferences/records.ts'
import { keptForApplication } from '../application/kept.ts'
import { StoredPreferences } from '../settings/stored-preferences.ts'

export const statusBarPreferencesOf = keptForApplication(
  ({ settingsFolder }) => new StatusBarDisplayPreferencesService(settingsFolder),
)

/** Which fields the status bar shows. */
export class StatusBarDisplayPreferencesService extends StoredPreferences<StatusBarDisplayPreferences> {
  constructor(settingsFolder: string) {
    super(join(settingsFolder, 'status-bar-display-prefs.json'), DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES)
  }
}
