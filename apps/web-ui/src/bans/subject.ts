import type { Subject } from '../store/subject.ts'

/** How the list treats the bans that people have made themselves. It stays so from one opening to the next. */
export type OwnBansView = { onlyOwn: boolean; markOwn: boolean }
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
