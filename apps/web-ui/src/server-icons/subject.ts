import type { Subject } from '../store/subject.ts'

/** The icons that a server keeps. */
export const serverIcons: Subject<object> = {
  windows: {
    'icon-viewer': {
      load: async () => (await import('./IconViewerWindow.tsx')).IconViewerWindow,
    },
  },
}
