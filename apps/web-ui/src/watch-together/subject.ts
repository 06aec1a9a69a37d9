import { flag } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'
import { enterServer, followState, hearLeave, hearReturn, hearWatchTogether } from './watcher-lists.ts'

const SETTINGS = {
  /** Whether those who follow may control the own video. */
  'brondal.settings.watchTogether.guestControl': flag(true),
}

export const watchTogether: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
  eventsOfAllTabs: () => ({
    'media.watchTogetherReceived': hearWatchTogether,
    'connection.serverInfoChanged': enterServer,
    'connection.stateChanged': followState,
    'connection.clientLeft': hearLeave,
    'connection.clientReturned': hearReturn,
  }),
}
