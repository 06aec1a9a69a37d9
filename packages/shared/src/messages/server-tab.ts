import { z } from 'zod'
import * as administration from '../records/administration.ts'
import * as channelEdit from '../records/channel-edit.ts'
import * as chat from '../records/chat.ts'
import * as actions from '../records/client-actions.ts'
import * as connection from '../records/connection.ts'
import { ShowContextMenuRequestSchema } from '../records/context-menu.ts'
import * as files from '../records/files-icons.ts'
import * as keysBansClients from '../records/keys-bans-clients.ts'
import * as bots from '../records/music-bots.ts'
import * as permissions from '../records/permissions.ts'
import { EditableServerPropertiesSchema, EditServerRequestSchema } from '../records/server-properties.ts'
import * as statistics from '../records/statistics.ts'
import * as tree from '../records/tree-info.ts'
import { IconPickedSchema } from '../records/windows.ts'
import { event, request, tabEvent } from './operation.ts'
import { done, mayBeLeftOut, nothing } from './payloads.ts'

const nodeId = z.string()

const tabs = {
  connect: request(connection.ConnectRequestSchema, connection.ConnectionStateSchema),
  /** Without a record it closes the active tab. */
  disconnect: request(mayBeLeftOut(connection.DisconnectRequestSchema), connection.ConnectionStateSchema),
  disconnectAll: request(nothing, connection.ConnectionStateSchema),
  chooseTab: request(connection.SetActiveConnectionSchema, connection.ConnectionListSchema),
  listTabs: request(nothing, connection.ConnectionListSchema),
  getState: request(nothing, connection.ConnectionStateSchema),
  getQuitMessage: request(nothing, connection.QuitMessageSchema),
  setQuitMessage: request(mayBeLeftOut(connection.QuitMessageSchema), connection.QuitMessageSchema),
  setAway: request(connection.SetAwayRequestSchema, nothing),
  setOwnRecording: request(connection.SetOwnRecordingRequestSchema, done),

  stateChanged: tabEvent(connection.ConnectionStateSchema, 'state'),
  tabsChanged: event(connection.ConnectionListSchema),
  pokeReceived: tabEvent(connection.PokeReceivedSchema),
  /** The server ended the connection. */
  disconnected: tabEvent(connection.DisconnectNoticeSchema),
  privilegeKeyRequested: tabEvent(connection.PrivilegeKeyRequestedSchema),
  eventLogged: tabEvent(tree.EventLogEntrySchema),
  soundTriggered: tabEvent(connection.SoundEventPayloadSchema),
}

/** A reply that may be null is so without a tab, or when the node has gone. */
const treeAndInfoPanel = {
  getTree: request(nothing, z.array(tree.TreeNodeSchema)),
  selectNode: request(nodeId, nodeId),
  getServerInfo: request(nothing, tree.ServerInfoSchema.nullable()),
  getServerConnectionInfo: request(nothing, statistics.ServerConnectionInfoSchema),
  getClientConnectionInfo: request(
    statistics.GetClientConnectionInfoRequestSchema,
    statistics.ClientConnectionInfoSchema.nullable(),
  ),
  /** From what the session holds; the refresh asks the server. */
  getChannelInfo: request(nodeId, tree.ChannelInfoSchema.nullable()),
  refreshChannelInfo: request(nodeId, tree.ChannelInfoSchema.nullable()),
  getUserInfo: request(nodeId, tree.UserInfoSchema.nullable()),
  refreshUserInfo: request(nodeId, tree.UserInfoSchema.nullable()),
  getBotInfo: request(nodeId, bots.BotInfoSchema.nullable()),
  /** Subscribes to the bot and reads its playlist too. */
  loadBotInfo: request(nodeId, bots.BotInfoSchema.nullable()),
  getEditableServerProperties: request(nothing, EditableServerPropertiesSchema.nullable()),
  editServer: request(EditServerRequestSchema, nothing),

  treeChanged: tabEvent(z.array(tree.TreeNodeSchema), 'tree'),
  serverInfoChanged: tabEvent(tree.ServerInfoSchema.nullable(), 'serverInfo'),
  /** Of the node that is selected in the tree. */
  channelInfoChanged: tabEvent(tree.ChannelInfoSchema, 'channelInfo'),
  userInfoChanged: tabEvent(tree.UserInfoSchema, 'userInfo'),
}

const channelsAndClients = {
  /** Replies the channel's id as sent. */
  joinChannel: request(connection.JoinChannelRequestSchema, nodeId),
  createChannel: request(channelEdit.CreateChannelRequestSchema, nothing),
  editChannel: request(channelEdit.EditChannelRequestSchema, nothing),
  getChannelEditDetails: request(
    channelEdit.GetChannelEditDetailsRequestSchema,
    channelEdit.ChannelEditDetailsSchema,
  ),
  deleteChannel: request(channelEdit.DeleteChannelRequestSchema, nothing),
  moveChannels: request(actions.MoveChannelsRequestSchema, nothing),
  subscribeChannel: request(actions.ChannelSubscribeRequestSchema, nothing),
  subscribeAllChannels: request(actions.SubscribeAllChannelsRequestSchema, nothing),

  kickClient: request(actions.KickClientRequestSchema, nothing),
  banClient: request(actions.BanClientRequestSchema, nothing),
  moveClient: request(actions.MoveClientRequestSchema, nothing),
  moveClients: request(actions.MoveClientsRequestSchema, nothing),
  editClientDescription: request(actions.EditClientDescriptionRequestSchema, nothing),
  setClientTalker: request(actions.SetClientTalkerSchema, nothing),
  setClientChannelGroup: request(actions.SetClientChannelGroupRequestSchema, nothing),
  pokeClient: request(connection.SendPokeRequestSchema, nothing),
  sendPrivateChatStatus: request(chat.SendPrivateChatStatusSchema, nothing),

  setOwnNickname: request(connection.SetOwnNicknameRequestSchema, nothing),
  setOwnChannelCommander: request(actions.SetOwnTalkFlagSchema, nothing),
  requestTalkPower: request(actions.RequestTalkPowerSchema, nothing),

  privateChatStatusChanged: tabEvent(chat.PrivateChatStatusEventSchema),
  ownStreamViewersChanged: tabEvent(actions.OwnStreamViewersSchema),
}

const serverAdministration = {
  listComplaints: request(
    mayBeLeftOut(administration.ListComplaintsSchema),
    z.array(administration.ComplaintEntrySchema),
  ),
  addComplaint: request(administration.AddComplaintSchema, nothing),
  deleteComplaint: request(administration.DeleteComplaintSchema, nothing),
  /** All complaints about one client. */
  deleteComplaints: request(administration.DeleteComplaintsSchema, nothing),

  listOfflineMessages: request(nothing, z.array(administration.OfflineMessageSummarySchema)),
  getOfflineMessage: request(administration.GetOfflineMessageSchema, administration.OfflineMessageSchema),
  sendOfflineMessage: request(administration.SendOfflineMessageSchema, nothing),
  deleteOfflineMessage: request(administration.DeleteOfflineMessageSchema, nothing),

  listTemporaryServerPasswords: request(nothing, z.array(administration.TemporaryServerPasswordEntrySchema)),
  createTemporaryServerPassword: request(administration.CreateTemporaryServerPasswordSchema, nothing),
  deleteTemporaryServerPassword: request(administration.DeleteTemporaryServerPasswordSchema, nothing),

  getPermissionOverview: request(
    administration.PermissionOverviewQuerySchema,
    z.array(administration.PermissionOverviewEntrySchema),
  ),
  viewServerLog: request(administration.ServerLogQuerySchema, administration.ServerLogPageSchema),

  usePrivilegeKey: request(keysBansClients.UsePrivilegeKeyRequestSchema, nothing),
  listPrivilegeKeys: request(nothing, z.array(keysBansClients.PrivilegeKeyEntrySchema)),
  createPrivilegeKey: request(
    keysBansClients.CreatePrivilegeKeyRequestSchema,
    z.object({ token: z.string() }),
  ),
  deletePrivilegeKey: request(keysBansClients.DeletePrivilegeKeyRequestSchema, nothing),
  getPrivilegeKeyActions: request(
    keysBansClients.GetPrivilegeKeyActionsSchema,
    z.array(keysBansClients.PrivilegeKeyActionSchema),
  ),
  editPrivilegeKey: request(keysBansClients.EditPrivilegeKeySchema, nothing),

  listBans: request(nothing, z.array(keysBansClients.BanEntrySchema)),
  listBanTriggers: request(
    keysBansClients.ListBanTriggersRequestSchema,
    z.array(keysBansClients.BanTriggerEntrySchema),
  ),
  deleteBan: request(keysBansClients.DeleteBanRequestSchema, nothing),
  addBan: request(keysBansClients.AddBanRequestSchema, nothing),
  editBan: request(keysBansClients.EditBanRequestSchema, nothing),

  listClientDb: request(
    mayBeLeftOut(keysBansClients.ListClientDbRequestSchema),
    z.array(keysBansClients.ClientDbEntrySchema),
  ),
  findClientDb: request(
    keysBansClients.FindClientDbRequestSchema,
    z.array(keysBansClients.ClientDbEntrySchema),
  ),
  deleteClientDb: request(keysBansClients.DeleteClientDbRequestSchema, nothing),

  listQueries: request(nothing, z.array(bots.QueryLoginEntrySchema)),
  createQuery: request(bots.CreateQueryRequestSchema, bots.QueryLoginCredentialsSchema),
  deleteQuery: request(bots.DeleteQueryRequestSchema, nothing),
}

const filesAndAvatars = {
  listChannelFiles: request(files.ListChannelFilesRequestSchema, z.array(files.ChannelFileEntrySchema)),
  downloadChannelFile: request(files.DownloadChannelFileRequestSchema, nothing),
  uploadChannelFile: request(files.UploadChannelFileRequestSchema, nothing),
  deleteChannelFile: request(files.DeleteChannelFileRequestSchema, nothing),
  createChannelFolder: request(files.CreateChannelFolderRequestSchema, nothing),
  renameChannelFile: request(files.RenameChannelFileRequestSchema, nothing),
  fileTransferProgressed: tabEvent(files.FileTransferProgressSchema),

  resolveAvatar: request(files.ResolveAvatarRequestSchema, files.AvatarResolutionSchema),
  uploadAvatar: request(files.UploadAvatarRequestSchema, files.AvatarInfoSchema),
  deleteAvatar: request(nothing, nothing),
}

/** Everything that acts on one server tab, with the menus that people open there. */
export const serverTabFamilies = {
  connection: {
    ...tabs,
    ...treeAndInfoPanel,
    ...channelsAndClients,
    ...serverAdministration,
    ...filesAndAvatars,
  },

  chat: {
    /** Of the conversation with this id. */
    getMessages: request(z.string(), z.array(chat.ChatMessageSchema)),
    send: request(chat.SendChatMessageSchema, chat.ChatMessageSchema),
    /** Only here: the server keeps its messages. */
    clear: request(z.string(), nothing),
    deleteMessage: request(chat.DeleteChannelChatMessageSchema, nothing),
    /** The message names its tab itself. */
    messageAdded: event(chat.ChatMessageSchema),
  },

  musicBots: {
    control: request(bots.BotPlayerActionSchema, bots.BotInfoSchema.nullable()),
    setVolume: request(bots.BotVolumeSchema, bots.BotInfoSchema.nullable()),
    seek: request(bots.BotSeekSchema, bots.BotInfoSchema.nullable()),
    selectTrack: request(bots.BotSelectTrackSchema, bots.BotInfoSchema.nullable()),
    refresh: request(nodeId, bots.BotInfoSchema.nullable()),
    create: request(bots.CreateBotRequestSchema, nothing),
    delete: request(bots.BotDeleteRequestSchema, nothing),
    addSong: request(bots.BotAddSongRequestSchema, nothing),
    addFileSong: request(bots.BotAddFileSongRequestSchema, nothing),
    removeSong: request(bots.BotRemoveSongRequestSchema, bots.BotInfoSchema.nullable()),
    getSettings: request(nodeId, bots.BotSettingsSchema),
    editSettings: request(bots.BotEditSettingsRequestSchema, nothing),
    getPermissions: request(bots.BotPermissionsRequestSchema, bots.BotPermissionsSchema),
    setPermission: request(bots.BotSetPermissionRequestSchema, nothing),
    /** Client database ids. */
    listPermissionClients: request(nodeId, z.array(z.number())),

    listPlaylists: request(nothing, z.array(bots.PlaylistEntrySchema)),
    /** Replies the new playlist's id. */
    createPlaylist: request(nothing, z.number()),
    deletePlaylist: request(bots.PlaylistIdRequestSchema, nothing),
    editPlaylist: request(bots.PlaylistEditRequestSchema, nothing),
    /** The playlist's properties as the server names them. */
    getPlaylistInfo: request(bots.PlaylistIdRequestSchema, z.record(z.string(), z.string())),
    getPlaylistPermissions: request(bots.PlaylistPermissionRequestSchema, bots.PlaylistPermissionsSchema),
    setPlaylistPermission: request(bots.PlaylistPermissionValueRequestSchema, nothing),
    /** Client database ids. */
    listPlaylistPermissionClients: request(bots.PlaylistIdRequestSchema, z.array(z.number())),
  },

  permissions: {
    getCatalog: request(nothing, permissions.PermissionCatalogSchema),
    listGroups: request(
      permissions.ListPermissionGroupsRequestSchema,
      z.array(permissions.PermissionGroupSchema),
    ),
    createGroup: request(permissions.CreatePermissionGroupSchema, permissions.PermissionGroupSchema),
    renameGroup: request(permissions.RenamePermissionGroupSchema, nothing),
    deleteGroup: request(permissions.DeletePermissionGroupSchema, nothing),
    copyGroup: request(permissions.CopyPermissionGroupSchema, permissions.PermissionGroupSchema),
    /** From one group onto another. */
    copyValues: request(permissions.CopyPermissionValuesSchema, nothing),
    listValues: request(permissions.PermissionSubjectSchema, z.array(permissions.PermissionValueSchema)),
    setValue: request(permissions.SetPermissionValueSchema, nothing),
    removeValue: request(permissions.RemovePermissionValueSchema, nothing),
    listGroupClients: request(
      permissions.PermissionGroupClientsRequestSchema,
      z.array(permissions.PermissionGroupClientSchema),
    ),
    addGroupClient: request(permissions.PermissionGroupClientMutateSchema, nothing),
    removeGroupClient: request(permissions.PermissionGroupClientMutateSchema, nothing),
    resolveClientDatabaseId: request(
      permissions.ResolveClientDatabaseIdSchema,
      z.object({ clientDatabaseId: z.number() }),
    ),
    groupsChanged: event(permissions.PermissionGroupsChangedSchema),
  },

  serverIcons: {
    resolve: request(files.ResolveServerIconRequestSchema, files.ServerIconResolutionSchema),
    list: request(nothing, files.ServerIconListSchema),
    delete: request(files.DeleteServerIconRequestSchema, nothing),
    upload: request(files.UploadServerIconRequestSchema, files.UploadServerIconResultSchema),
    pick: request(IconPickedSchema, done),
    picked: event(IconPickedSchema),
    changed: event(files.ServerIconChangedSchema),
  },

  contextMenu: {
    /** Replies the chosen entry's id, or null when people close the menu. */
    show: request(ShowContextMenuRequestSchema, z.string().nullable(), { tab: 'window' }),
  },
}
