import { t } from '../../i18n/language.ts'
import { type ActionCall, type ContextAction, copy, NotAvailable } from './action.ts'

export const serverActions: Record<string, ContextAction> = {
  'server.collapseAll': { run: ({ get }) => get().collapseAllTreeChannels() },
  'server.expandAll': { run: ({ get }) => get().expandAllTreeChannels() },
  'server.copyUid': { run: copyServerId },
  'server.invite': { opens: 'inviteFriendOpen', run: () => ({}) },

  'server.edit': { needs: 'app.openServerEditWindow', run: ({ tab }) => tab.ask('app.openServerEditWindow') },
  'server.viewIcons': {
    needs: 'app.openIconViewerWindow',
    run: ({ tab }) => tab.ask('app.openIconViewerWindow'),
  },

  'server.info': {
    needs: 'connection.getServerConnectionInfo',
    opens: 'serverConnectionInfoOpen',
    run: () => true,
  },
  'server.banList': { needs: 'connection.listBans', opens: 'banListOpen', run: () => true },
  'server.temporaryPasswords': {
    needs: 'connection.listTemporaryServerPasswords',
    opens: 'adminTool',
    run: () => ({ mode: 'tempPasswords' }),
  },
  'server.clientDbList': { needs: 'connection.listClientDb', opens: 'clientDbListOpen', run: () => true },
  'server.privilegeKeys': {
    needs: 'connection.listPrivilegeKeys',
    opens: 'privilegeKeyManagerOpen',
    run: () => true,
  },
  'server.usePrivilegeKey': {
    needs: 'connection.usePrivilegeKey',
    opens: 'privilegeKeyUseOpen',
    run: () => true,
  },
}

async function copyServerId({ get }: ActionCall) {
  const uniqueId = get().serverInfo?.uniqueId?.trim()
  if (!uniqueId) throw new NotAvailable(t('contextAction.copyUniqueId'))
  await copy(uniqueId, t('contextAction.serverUniqueId'))
}
