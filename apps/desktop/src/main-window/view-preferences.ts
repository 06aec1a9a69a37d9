import { join } from 'node:path'
import { DEFAULT_VIEW_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import type { ViewPreferences } from '@brondal/shared/preferences/records.ts'
import { keptForApplication } from '../application/kept.ts'
import { StoredPreferences } from '../settings/stored-preferences.ts'

export const viewPreferencesOf = keptForApplication(
  ({ settingsFolder }) => new ViewPreferencesService(settingsFolder),
)

/** Which parts of the main window are shown. */
export class ViewPreferencesService extends StoredPreferences<ViewPreferences> {
  constructor(settingsFolder: string) {
    super(join(settingsFolder, 'view-prefs.json'), DEFAULT_VIEW_PREFERENCES)
  }
}
