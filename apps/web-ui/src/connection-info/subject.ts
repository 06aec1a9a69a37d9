import type { Subject } from '../store/subject.ts'
import type { ClientConnectionTarget } from './ClientConnectionInfoDialog.tsx'

/** How good the connections are: the own one to the server, and those of the people there. */
export const connectionInfo: Subject<
  object,
  { serverConnectionInfoOpen: true; clientConnectionInfoTarget: ClientConnectionTarget }
> = {
  dialogs: {
    serverConnectionInfoOpen: {
      belongsTo: 'tab',
      load: async () => (await import('./ServerConnectionInfoDialog.tsx')).ServerConnectionInfoDialog,
    },
    clientConnectionInfoTarget: {
      belongsTo: 'connection',
      load: async () => (await import('./ClientConnectionInfoDialog.tsx')).ClientConnectionInfoDialog,
    },
  },
}
