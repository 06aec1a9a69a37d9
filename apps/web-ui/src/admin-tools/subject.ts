import type { Subject } from '../store/subject.ts'
import type { AdminToolRequest } from '../tool-frame/request.ts'

type AdminToolsStore = { adminTool: AdminToolRequest | null }

/** The small tools of whoever looks after a server. All of them open in one place. */
export const adminTools: Subject<AdminToolsStore, { adminTool: AdminToolRequest }> = {
  dialogs: {
    adminTool: {
      belongsTo: 'tab',
      load: async () => (await import('./AdminToolDialog.tsx')).AdminToolDialog,
    },
  },
  // On another server the same database id belongs to a stranger.
  tabChosen: withoutPerson,
  events: (set) => ({
    'connection.stateChanged': ({ state }) => {
      // A lost connection comes back to the same server. Any other one may lead elsewhere.
      if (state === 'connecting') set(withoutPerson)
    },
  }),
}

function withoutPerson({ adminTool }: AdminToolsStore): AdminToolsStore {
  const isAboutPerson = adminTool && ('targetDatabaseId' in adminTool || 'targetUid' in adminTool)
  return { adminTool: isAboutPerson ? null : adminTool }
}
