/*
 * Ties the stored display switches to the main process by handing the mirror its three bridge
 * calls: one to read, one to write and one to follow changes.
 */
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { createMirroredPreferences } from './mirrored-preferences.ts'

/** Which parts of the main window are shown. */
export const {
  load: loadViewPreferences,
  patch: patchViewPreferences,
  bootstrap: bootstrapViewPreferences,
  use: useViewPreferences,
} = createMirroredPreferences('brd2.view.display', {
  read: () => brondalInvoke('app.getViewPreferences'),
  write: (preferences) => brondalInvoke('app.setViewPreferences', preferences),
  onChange: (listener) => brondalOn('app.viewPreferencesChanged', listener),
})
