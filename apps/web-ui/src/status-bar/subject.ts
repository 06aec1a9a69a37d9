/*
 * Declares the two settings of the status bar: which details it shows, starting from the shared
 * defaults, and the ids of dismissed news, where only a non-empty string counts as an id.
 */
import { DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES } from '@brondal/shared/preferences/defaults.ts'
import { fields, list } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'

const SETTINGS = {
  'brd2.statusBar.display': {
    ...fields(DEFAULT_STATUS_BAR_DISPLAY_PREFERENCES),
    changeEvent: 'brd2:status-bar-display-preferences',
  },
  'brd2.statusNews.dismissed': list((id) => (id && typeof id === 'string' ? id : undefined)),
}

/** What stands below the main window, with the news. */
export const statusBar: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
}
