import { DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import type { StatusBarDisplayPreferences } from '@brondal/shared/records/preferences.ts'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { createMirroredPreferences } from '../main-window/mirrored-preferences.ts'

/** What the status bar tells while a server is connected. */
export const {
  load: loadStatusBarDisplayPreferences,
  patch: patchStatusBarDisplayPreferences,
  use: useStatusBarDisplayPreferences,
} = createMirroredPreferences<StatusBarDisplayPreferences>({
  storageKey: 'brd2.statusBar.display',
  changeEvent: 'brd2:status-bar-display-preferences',
  defaults: DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES,
  main: {
    read: () => brondalInvoke('app.getStatusBarPreferences'),
    write: (preferences) => brondalInvoke('app.setStatusBarPreferences', preferences),
    onChange: (listener) => brondalOn('app.statusBarPreferencesChanged', listener),
  },
})
