/*
 * Declares the `server-edit` window as belonging to a tab, importing its dialog on demand.
 */
import type { Subject } from '../store/subject.ts'

/** Changing a server. */
export const serverEdit: Subject<object> = {
  windows: {
    'server-edit': {
      belongsToTab: true,
      load: async () => (await import('./ServerEditDialog.tsx')).ServerEditDialog,
    },
  },
}
