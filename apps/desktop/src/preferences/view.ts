import { join } from 'node:path'
import { DEFAULT_VIEW_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import type { ViewPreferences } from '@brondal/shared/records/preferences.ts'
import { StoredPreferences } from './stored-preferences.ts'

/** Which parts of the main window are shown. */
export class ViewPreferencesService extends StoredPreferences<ViewPreferences> {
  constructor(settingsFolder: string) {
    super(join(settingsFolder, 'view-prefs.json'), DEFAULT_VIEW_PREFERENCES)
  }
}
