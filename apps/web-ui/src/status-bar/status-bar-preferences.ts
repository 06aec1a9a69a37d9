/*
 * Creates the load, patch and use functions for one stored preference key and ties them to the
 * bridge, through which the preferences are read, written and listened to.
 */
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { createMirroredPreferences } from '../settings/mirrored-preferences.ts'

/** What the status bar tells while a server is connected. */
export const {
  load: loadStatusBarDisplayPreferences,
  patch: patchStatusBarDisplayPreferences,
  use: useStatusBarDisplayPreferences,
} = createMirroredPreferences('brd2.statusBar.display', {
  read: () => brondalInvoke('app.getStatusBarPreferences'),
  write: (preferences) => brondalInvoke('app.setStatusBarPreferences', preferences),
  onChange: (listener) => brondalOn('app.statusBarPreferencesChanged', listener),
})
