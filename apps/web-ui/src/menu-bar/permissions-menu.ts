import type { RequestChannel, RequestInput } from '@brondal/shared/messages/index.ts'
import { type AppMenu, asks, entry, opens } from '../menus/menu.ts'
import type { MenuState } from './menu-state.ts'

type EditorTab = NonNullable<NonNullable<RequestInput<'app.openPermissionEditorWindow'>>['tab']>

export function permissionsMenu({ t, isConnected }: MenuState): AppMenu {
  const disabled = !isConnected
  const editor = (shortcut: string, tab: EditorTab) => ({
    shortcut,
    disabled,
    ...asks('app.openPermissionEditorWindow', { tab }),
  })
  const tool = (mode: string, needs: RequestChannel) => ({ disabled, needs, ...opens('adminTool', { mode }) })
  return {
    id: 'permissions',
    label: t('menu.permissions'),
    groups: [
      [
        entry('server-groups', t('menu.permissions.serverGroups'), 'permission_server_groups', {
          ...editor('Ctrl+F1', 'groups-server'),
        }),
        entry('ban-list', t('menu.permissions.banList'), 'ban_client', {
          disabled,
          needs: 'connection.listBans',
          ...opens('banListOpen'),
        }),
        entry('complaints', t('menu.permissions.complaints'), 'complaint_list', {
          ...tool('complaints', 'connection.listComplaints'),
        }),
        entry('temporary-passwords', t('menu.permissions.temporaryPasswords'), 'temp_server_password', {
          ...tool('tempPasswords', 'connection.listTemporaryServerPasswords'),
        }),
        entry('server-log', t('menu.permissions.serverLog'), 'server_log', {
          ...tool('serverLog', 'connection.viewServerLog'),
        }),
        entry('client-db-list', t('menu.permissions.allClients'), 'permission_client', {
          disabled,
          needs: 'connection.listClientDb',
          ...opens('clientDbListOpen'),
        }),
        entry('privilege-keys', t('menu.permissions.privilegeKeys'), 'permission_server_groups', {
          disabled,
          needs: 'connection.listPrivilegeKeys',
          ...opens('privilegeKeyManagerOpen'),
        }),
        entry('use-privilege-key', t('menu.permissions.usePrivilegeKey'), 'permission_server_groups', {
          disabled,
          needs: 'connection.usePrivilegeKey',
          ...opens('privilegeKeyUseOpen'),
        }),
        entry('query-manage', t('menu.permissions.serverQueries'), 'server_query', {
          disabled,
          needs: 'connection.listQueries',
          ...opens('queryManageOpen'),
        }),
        entry('client-perms', t('menu.permissions.clientPerms'), 'permission_client', {
          ...editor('Ctrl+F2', 'client'),
        }),
        entry('channel-perms', t('menu.permissions.channelPerms'), 'permission_channel', {
          ...editor('Ctrl+F3', 'channel'),
        }),
        entry('channel-groups', t('menu.permissions.channelGroups'), 'permission_channel', {
          ...editor('Ctrl+F4', 'groups-channel'),
        }),
      ],
    ],
  }
}
