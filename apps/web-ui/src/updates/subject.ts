import type { Subject } from '../store/subject.ts'

/** New versions of the client. */
export const updates: Subject<object> = {
  windows: {
    updater: {
      exact: true,
      load: async () => (await import('./ClientUpdaterWindow.tsx')).ClientUpdaterWindow,
    },
  },
}
