import { brondalInvoke } from '../../bridge/brondal.ts'
import { type ActionCall, activeConnection, type ContextAction, copy, NotAvailable } from './action.ts'

export const serverActions: Record<string, ContextAction> = {
  'server.collapseAll': { run: ({ get }) => get().collapseAllTreeChannels() },
  'server.expandAll': { run: ({ get }) => get().expandAllTreeChannels() },
  'server.copyUid': { run: copyServerId },
  // The link itself says all that people need to hand on.
  'server.invite': { run: ({ get }) => get().copyInviteLink() },

  'server.edit': {
    needs: 'app.openServerEditWindow',
    run: async ({ get }) => {
      await brondalInvoke('app.openServerEditWindow', activeConnection(get))
    },
  },
  'server.viewIcons': {
    needs: 'app.openIconViewerWindow',
    run: async () => {
      await brondalInvoke('app.openIconViewerWindow')
    },
  },

  'server.info': {
    needs: 'connection.getServerConnectionInfo',
    inMainWindow: true,
    run: ({ get }) => get().setServerConnectionInfoOpen(true),
  },
  'server.banList': {
    needs: 'connection.listBans',
    inMainWindow: true,
    run: ({ get }) => get().setBanListOpen(true),
  },
  'server.temporaryPasswords': {
    needs: 'connection.listTemporaryServerPasswords',
    inMainWindow: true,
    run: ({ get }) => get().setAdminTool({ mode: 'tempPasswords' }),
  },
  'server.clientDbList': {
    needs: 'connection.listClientDb',
    inMainWindow: true,
    run: ({ get }) => get().setClientDbListOpen(true),
  },
  'server.privilegeKeys': {
    needs: 'connection.listPrivilegeKeys',
    inMainWindow: true,
    run: ({ get }) => get().setPrivilegeKeyManagerOpen(true),
  },
  'server.usePrivilegeKey': {
    needs: 'connection.usePrivilegeKey',
    inMainWindow: true,
    run: ({ get }) => get().setPrivilegeKeyUseOpen(true),
  },
}

async function copyServerId({ get }: ActionCall) {
  const uniqueId = get().serverInfo?.uniqueId?.trim()
  if (!uniqueId) throw new NotAvailable('Unique ID kopieren')
  await copy(uniqueId, 'Server Unique ID')
}
