import type { RequestInput } from '@brondal/shared/messages/index.ts'
import { useClientStore } from '../store/client-store.ts'
import type { AdminToolRequest } from '../store/state.ts'
import { type AppMenu, asks, entry } from './menu.ts'
import type { MenuState } from './menu-state.ts'

type EditorTab = NonNullable<NonNullable<RequestInput<'app.openPermissionEditorWindow'>>['tab']>

export function permissionsMenu({ t, isConnected }: MenuState): AppMenu {
  const store = useClientStore.getState()
  const disabled = !isConnected
  const editor = (shortcut: string, tab: EditorTab) => ({
    shortcut,
    disabled,
    ...asks('app.openPermissionEditorWindow', { tab }),
  })
  const tool = (mode: AdminToolRequest['mode']) =>
    ({ disabled, opens: 'adminTool', onClick: () => store.setAdminTool({ mode }) }) as const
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
          opens: 'banListOpen',
          onClick: () => store.setBanListOpen(true),
        }),
        entry('complaints', t('menu.permissions.complaints'), 'complaint_list', tool('complaints')),
        entry('temporary-passwords', t('menu.permissions.temporaryPasswords'), 'temp_server_password', {
          ...tool('tempPasswords'),
        }),
        entry('server-log', t('menu.permissions.serverLog'), 'server_log', tool('serverLog')),
        entry('client-db-list', t('menu.permissions.allClients'), 'permission_client', {
          disabled,
          opens: 'clientDbListOpen',
          onClick: () => store.setClientDbListOpen(true),
        }),
        entry('privilege-keys', t('menu.permissions.privilegeKeys'), 'permission_server_groups', {
          disabled,
          opens: 'privilegeKeyManagerOpen',
          onClick: () => store.setPrivilegeKeyManagerOpen(true),
        }),
        entry('use-privilege-key', t('menu.permissions.usePrivilegeKey'), 'permission_server_groups', {
          disabled,
          opens: 'privilegeKeyUseOpen',
          onClick: () => store.setPrivilegeKeyUseOpen(true),
        }),
        entry('query-manage', t('menu.permissions.serverQueries'), 'server_query', {
          disabled,
          opens: 'queryManageOpen',
          onClick: () => store.setQueryManageOpen(true),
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
