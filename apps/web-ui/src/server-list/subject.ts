/*
 * Registers the window of the server list; its component is imported only when `load` is called.
 */
import type { Subject } from '../store/subject.ts'

/** The public servers. */
export const serverList: Subject<object> = {
  windows: {
    'server-list': {
      exact: true,
      load: async () => (await import('./ServerListWindow.tsx')).ServerListWindow,
    },
  },
}
