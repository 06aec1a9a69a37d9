import type { RequestChannel, RequestPayload } from '@brondal/shared/messages/index.ts'
import { t } from '../i18n/app-locale.ts'

export type Size = [width: number, height: number]

/** A kind of window beside the main one. There is never more than one window of a kind. */
export type Dialog<Request = unknown> = {
  /** Of the page, without the window's frame. */
  size: Size
  minimum: Size
  background: string
  title(request: Request): string
  /** The view, as the pages name it. */
  view: string
  /** What the view finds beside its name in the window's address. What is empty is left out. */
  parameters?(request: Request): Record<string, string | number | undefined>
  /**
   * Its requests act on the server tab that it was opened for, whatever tab the main window shows. The view finds
   * the tab as `connectionId`.
   */
  isBoundToTab?: boolean | ((request: Request) => boolean)
  /** Stands above all others, and people type on where they are. */
  comesUnasked?: boolean
  /** Begins anew even when it is opened for the same once more. */
  alwaysReloads?: boolean
  /** Until then it stays above the main window. */
  closesWithMainWindow?: boolean
  /** The same with the window that has asked for it. */
  closesWithAsker?: boolean
}

type DialogRequest = Extract<RequestChannel, `app.open${string}Window`>

/** The windows whose views exist, by the requests that open them. A new row is served at once. */
export const DIALOGS = {
  'app.openConnectWindow': {
    size: [660, 150],
    minimum: [560, 140],
    background: '#23272e',
    title: () => t('connect.title'),
    view: 'connect',
    closesWithMainWindow: true,
  },
  'app.openSettingsWindow': {
    size: [1100, 720],
    minimum: [900, 520],
    background: '#23272e',
    title: () => t('settings.windowTitle'),
    view: 'settings',
    // People may have gone on to another page since: the address has to be a new one to bring this page back.
    parameters: (request) => (request?.page ? { page: request.page, asked: Date.now() } : {}),
  },
  'app.openProfilesWindow': {
    size: [960, 640],
    minimum: [780, 520],
    background: '#14161a',
    title: () => t('profiles.windowTitle'),
    view: 'profiles',
    closesWithMainWindow: true,
  },
  'app.openServerListWindow': {
    size: [980, 620],
    minimum: [720, 420],
    background: '#23272e',
    title: () => t('serverList.windowTitle'),
    view: 'server-list',
    closesWithMainWindow: true,
  },
  'app.openProfileCreateWindow': {
    size: [480, 280],
    minimum: [420, 240],
    background: '#14161a',
    title: () => t('profileCreate.windowTitle'),
    view: 'profile-create',
    closesWithAsker: true,
  },
  'app.openChannelTreeWindow': {
    size: [340, 620],
    minimum: [260, 360],
    background: '#23272e',
    title: () => t('channelTree.title'),
    view: 'channel-tree',
  },
  'app.openServerEditWindow': {
    size: [820, 560],
    minimum: [560, 340],
    background: '#28282e',
    title: () => t('serverEdit.windowTitle'),
    view: 'server-edit',
    isBoundToTab: true,
    closesWithMainWindow: true,
  },
  'app.openIconViewerWindow': {
    size: [720, 480],
    minimum: [560, 360],
    background: '#28282e',
    title: ({ select }) => t(select ? 'iconViewer.selectTitle' : 'iconViewer.title'),
    view: 'icon-viewer',
    parameters: ({ select, iconId, source }) => ({ select: select ? '1' : undefined, iconId, source }),
    // Windows that edit something pick an icon for it. From the main window people look at whatever server it shows.
    isBoundToTab: ({ select = false }) => select,
    closesWithMainWindow: true,
  },
  'app.openChannelFilesWindow': {
    size: [900, 620],
    minimum: [640, 420],
    background: '#1a1a1a',
    title: ({ channelName: channel, pickAudioForBotId }) =>
      t(pickAudioForBotId ? 'channelFiles.pickTitle' : 'channelFiles.windowTitle', { channel }),
    view: 'channel-files',
    parameters: ({ channelId, channelName, pickAudioForBotId }) => {
      return { channelId, channelName, pickAudioForBotId }
    },
    isBoundToTab: true,
  },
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
  'app.openChannelEditWindow': {
    size: [820, 560],
    minimum: [560, 340],
    background: '#28282e',
    title: ({ mode, name }) =>
      mode === 'create'
        ? t('channelEdit.createTitle')
        : t('channelEdit.editTitle', { name: name?.trim() || '…' }),
    view: 'channel-edit',
    parameters: ({ mode, channelId, parentChannelId, name }) => ({ mode, channelId, parentChannelId, name }),
    isBoundToTab: true,
  },
} satisfies { [Channel in DialogRequest]?: Dialog<RequestPayload<Channel>> }
