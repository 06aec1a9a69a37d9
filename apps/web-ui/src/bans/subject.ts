/*
 * Gives the ban list its view settings in the store, and imports the dialog's code only once
 * `load` is called.
 */
import type { Subject } from '../store/subject.ts'
import type { OwnBansView } from './BanListDialog.tsx'

type BansStore = { ownBansView: OwnBansView }

export const bans: Subject<BansStore, { banListOpen: true }> = {
  store: () => ({ ownBansView: { onlyOwn: false, markOwn: true } }),
  dialogs: {
    banListOpen: {
      belongsTo: 'tab',
      load: async () => (await import('./BanListDialog.tsx')).BanListDialog,
    },
  },
}
