import { t } from '../../i18n/app-locale.ts'
import type { DialogTable } from '../../windows/dialog.ts'

export const windows = {
  'app.openPermissionEditorWindow': {
    size: [1000, 700],
    minimum: [800, 520],
    background: '#14161a',
    title: () => t('permissions.windowTitle'),
    view: 'permission-editor',
    parameters: (subject) => {
      const { tab, groupId, channelId, clientId, clientDatabaseId } = subject ?? {}
      return { tab, groupId, channelId, clientId, clientDatabaseId }
    },
    isBoundToTab: true,
    alwaysReloads: true,
  },
  'app.openPermissionGroupCreateWindow': {
    size: [420, 320],
    minimum: [360, 260],
    background: '#28282e',
    title: () => t('permissionGroup.createTitle'),
    view: 'permission-group-create',
    beginsWithField: true,
    parameters: ({ target }) => ({ target }),
    isBoundToTab: true,
    alwaysReloads: true,
    closesWithAsker: true,
  },
  'app.openPermissionGroupRenameWindow': {
    size: [400, 220],
    minimum: [340, 180],
    background: '#28282e',
    title: () => t('permissionGroup.renameTitle'),
    view: 'permission-group-rename',
    beginsWithField: true,
    parameters: ({ target, groupId, name }) => ({ target, groupId, name }),
    isBoundToTab: true,
    alwaysReloads: true,
    closesWithAsker: true,
  },
  'app.openServerGroupAssignmentWindow': {
    size: [420, 480],
    minimum: [360, 320],
    background: '#28282e',
    title: () => t('serverGroups.title'),
    view: 'server-group-assignment',
    parameters: ({ clientId, clientDatabaseId, nickname, isSelf }) => ({
      clientId,
      clientDatabaseId,
      nickname,
      isSelf: Number(isSelf ?? false),
    }),
    isBoundToTab: true,
    alwaysReloads: true,
    closesWithAsker: true,
  },
} satisfies DialogTable
