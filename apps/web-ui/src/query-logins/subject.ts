import type { Subject } from '../store/subject.ts'

export const queryLogins: Subject<object, { queryManageOpen: true }> = {
  dialogs: {
    queryManageOpen: {
      belongsTo: 'tab',
      load: async () => (await import('./QueryManageDialog.tsx')).QueryManageDialog,
    },
  },
}
