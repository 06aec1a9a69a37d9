import { DEFAULT_VIEW_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import type { ViewPreferences } from '@brondal/shared/records/preferences.ts'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { createMirroredPreferences } from './mirrored-preferences.ts'

/** Which parts of the main window are shown. */
export const {
  load: loadViewPreferences,
  patch: patchViewPreferences,
  bootstrap: bootstrapViewPreferences,
  use: useViewPreferences,
} = createMirroredPreferences<ViewPreferences>({
  storageKey: 'brd2.view.display',
  changeEvent: 'brd2:view-preferences',
  defaults: DEFAULT_VIEW_PREFERENCES,
  main: {
    read: () => brondalInvoke('app.getViewPreferences'),
    write: (preferences) => brondalInvoke('app.setViewPreferences', preferences),
    onChange: (listener) => brondalOn('app.viewPreferencesChanged', listener),
  },
})
