import type { GetClientState, Subject } from '../store/subject.ts'
import type { PrivilegeKeyPrompt } from './PrivilegeKeyUseDialog.tsx'

type PrivilegeKeysStore = {
  /** At most one for each tab. */
  privilegeKeyPrompts: PrivilegeKeyPrompt[]
  dismissPrivilegeKeyPrompt(connectionId: string): void
}

type Dialogs = {
  privilegeKeyManagerOpen: true
  privilegeKeyUseOpen: true
  /** The same dialog as the one before, when it opens by itself. */
  privilegeKeyPrompt: PrivilegeKeyPrompt
}

const loadUseDialog = async () => (await import('./PrivilegeKeyUseDialog.tsx')).PrivilegeKeyUseDialog

export const privilegeKeys: Subject<PrivilegeKeysStore, Dialogs> = {
  store: (set) => ({
    privilegeKeyPrompts: [],
    dismissPrivilegeKeyPrompt: (connectionId) =>
      set(({ privilegeKeyPrompts }) => ({
        privilegeKeyPrompts: privilegeKeyPrompts.filter((prompt) => prompt.connectionId !== connectionId),
      })),
  }),
  dialogs: {
    privilegeKeyManagerOpen: {
      belongsTo: 'tab',
      load: async () => (await import('./PrivilegeKeyManagerDialog.tsx')).PrivilegeKeyManagerDialog,
    },
    privilegeKeyUseOpen: { belongsTo: 'tab', load: loadUseDialog },
    privilegeKeyPrompt: { belongsTo: 'connection', load: loadUseDialog },
  },

  eventsOfAllTabs: (set, get) => ({
    'connection.privilegeKeyRequested': ({ connectionId, serverName }) => {
      get().dismissPrivilegeKeyPrompt(connectionId)
      set(({ privilegeKeyPrompts }) => ({
        privilegeKeyPrompts: [...privilegeKeyPrompts, { connectionId, serverName }],
      }))
      showPrompt(get)
    },
    // Somebody else may have used the key.
    'connection.administratorTold': ({ connectionId, hasAdministrator }) => {
      if (!hasAdministrator) return
      const { privilegeKeyPrompt, closeDialog, dismissPrivilegeKeyPrompt } = get()
      dismissPrivilegeKeyPrompt(connectionId)
      if (privilegeKeyPrompt?.connectionId === connectionId) closeDialog('privilegeKeyPrompt')
    },
  }),
  connected: (_, get) => showPrompt(get),
  tabShown: (_, get) => showPrompt(get),
}

/** People are asked where they see the server that it is about. */
function showPrompt(get: GetClientState) {
  const { privilegeKeyPrompts, activeConnectionId, connectionState, openDialog } = get()
  const prompt = privilegeKeyPrompts.find(({ connectionId }) => connectionId === activeConnectionId)
  if (prompt && connectionState === 'connected' && get().privilegeKeyPrompt !== prompt)
    openDialog('privilegeKeyPrompt', prompt)
}
