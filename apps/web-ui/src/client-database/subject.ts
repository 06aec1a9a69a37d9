import type { Subject } from '../store/subject.ts'

export const clientDatabase: Subject<object, { clientDbListOpen: true }> = {
  dialogs: {
    clientDbListOpen: {
      belongsTo: 'tab',
      load: async () => (await import('./ClientDbListDialog.tsx')).ClientDbListDialog,
    },
  },
}
