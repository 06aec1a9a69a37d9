import type { GetClientState, Subject } from '../store/subject.ts'
import type { PrivilegeKeyPrompt } from './PrivilegeKeyPromptDialog.tsx'

type PrivilegeKeysStore = {
  /** Those whom people have not seen yet, at most one for each tab. */
  privilegeKeyPrompts: PrivilegeKeyPrompt[]
  dismissPrivilegeKeyPrompt(connectionId: string): void
}

type Dialogs = {
  privilegeKeyManagerOpen: true
  privilegeKeyUseOpen: true
  /** Says by itself that there is a key to use. */
  privilegeKeyPrompt: PrivilegeKeyPrompt
}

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
    privilegeKeyUseOpen: {
      belongsTo: 'tab',
      load: async () => (await import('./PrivilegeKeyUseDialog.tsx')).PrivilegeKeyUseDialog,
    },
    privilegeKeyPrompt: {
      belongsTo: 'connection',
      load: async () => (await import('./PrivilegeKeyPromptDialog.tsx')).PrivilegeKeyPromptDialog,
    },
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

/** People are asked where they see the server that it is about, and once. */
function showPrompt(get: GetClientState) {
  const { privilegeKeyPrompts, activeConnectionId, connectionState } = get()
  const prompt = privilegeKeyPrompts.find(({ connectionId }) => connectionId === activeConnectionId)
  if (!prompt || connectionState !== 'connected') return
  get().dismissPrivilegeKeyPrompt(prompt.connectionId)
  get().openDialog('privilegeKeyPrompt', prompt)
}
