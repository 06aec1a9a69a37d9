/*
 * Builds the table of messages for one server tab, pairing message names with the zod schemas of
 * what is asked and what is answered. A request names a payload and a reply, an event just a
 * payload, and the helper around the schemas tells whether the message is tied to a tab. Five
 * constants split the large `connection` family by subject and are spread together at the end,
 * beside the smaller families for chat, music bots, permissions, icons and menus, which are
 * written in place. The table holds no handlers and no live state, so an edit here changes the
 * contract of a message, not its behaviour.
 */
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
import { anyTabRequest, event, request, tabEvent, tabRequest } from './operation.ts'
import { done, mayBeLeftOut, nothing } from './payloads.ts'

/**
 * One schema serves channels, clients and bots, because they are all nodes of the same tree. It
 * checks for a string and nothing more: 'u-12' passes, the number 12 fails, and so does null, but
 * a string that matches no node passes too. Whether the node exists is left to whoever answers,
 * which is why the channel, user and bot info replies are nullable. `getSettings` and
 * `listPermissionClients` have no null in their replies, so a vanished bot cannot be reported that
 * way there. Tightening this schema also tightens the replies of `selectNode` and `joinChannel`,
 * which reuse it.
 */
const nodeId = z.string()

/**
 * `connect`, `disconnect`, `disconnectAll` and `getState` answer with the same record that
 * `stateChanged` carries, so a page can handle reply and event with one piece of code;
 * `chooseTab`, `listTabs` and `tabsChanged` share the connection list in the same way. A
 * `withoutTab` value has to fit the reply schema beside it, as 'disconnected' does for `getState`,
 * so change the two together. `reconnectScheduled` gives a moment and not a delay: an attempt due
 * five seconds after 1700000000000 has `at` 1700000005000, and a countdown must subtract the
 * present time from it.
 */
const tabs = {
  connect: anyTabRequest(connection.ConnectRequestSchema, connection.ConnectionStateSchema),
  /** Without a record it closes the tab that the page shows. */
  disconnect: anyTabRequest(
    mayBeLeftOut(connection.DisconnectRequestSchema),
    connection.ConnectionStateSchema,
  ),
  disconnectAll: request(nothing, connection.ConnectionStateSchema),
  chooseTab: request(connection.SetActiveConnectionSchema, connection.ConnectionListSchema),
  listTabs: request(nothing, connection.ConnectionListSchema),
  getState: tabRequest(nothing, connection.ConnectionStateSchema, { withoutTab: 'disconnected' }),
  getQuitMessage: request(nothing, connection.QuitMessageSchema),
  setQuitMessage: request(mayBeLeftOut(connection.QuitMessageSchema), connection.QuitMessageSchema),
  setAway: anyTabRequest(connection.SetAwayRequestSchema, nothing),
  setOwnRecording: tabRequest(connection.SetOwnRecordingRequestSchema, done, { withoutTab: { ok: true } }),

  stateChanged: tabEvent(connection.ConnectionStateSchema, 'state'),
  tabsChanged: event(connection.ConnectionListSchema),
  pokeReceived: tabEvent(connection.PokeReceivedSchema),
  /** The server ended the connection. */
  disconnected: tabEvent(connection.DisconnectNoticeSchema),
  /** A lost connection comes back by itself. The next attempt begins at this time, in milliseconds since 1970. */
  reconnectScheduled: tabEvent(z.object({ at: z.number() })),
  privilegeKeyRequested: tabEvent(connection.PrivilegeKeyRequestedSchema),
  eventLogged: tabEvent(tree.EventLogEntrySchema),
  soundTriggered: tabEvent(connection.SoundEventPayloadSchema),
}

/** A reply that may be null is so without a tab, or when the node has gone. */
const treeAndInfoPanel = {
  getTree: tabRequest(nothing, z.array(tree.TreeNodeSchema), { withoutTab: [] }),
  selectNode: tabRequest(nodeId, nodeId),
  getServerInfo: tabRequest(nothing, tree.ServerInfoSchema.nullable(), { withoutTab: null }),
  getServerConnectionInfo: tabRequest(nothing, statistics.ServerConnectionInfoSchema),
  getClientConnectionInfo: tabRequest(
    statistics.GetClientConnectionInfoRequestSchema,
    statistics.ClientConnectionInfoSchema.nullable(),
    { withoutTab: null },
  ),
  /** From what the session holds; the refresh asks the server. */
  getChannelInfo: tabRequest(nodeId, tree.ChannelInfoSchema.nullable(), { withoutTab: null }),
  refreshChannelInfo: tabRequest(nodeId, tree.ChannelInfoSchema.nullable(), { withoutTab: null }),
  getUserInfo: tabRequest(nodeId, tree.UserInfoSchema.nullable(), { withoutTab: null }),
  refreshUserInfo: tabRequest(nodeId, tree.UserInfoSchema.nullable(), { withoutTab: null }),
  getBotInfo: tabRequest(nodeId, bots.BotInfoSchema.nullable()),
  /** Subscribes to the bot and reads its playlist too. */
  loadBotInfo: tabRequest(nodeId, bots.BotInfoSchema.nullable()),
  getEditableServerProperties: tabRequest(nothing, EditableServerPropertiesSchema.nullable(), {
    withoutTab: null,
  }),
  editServer: tabRequest(EditServerRequestSchema, nothing),

  treeChanged: tabEvent(z.array(tree.TreeNodeSchema), 'tree'),
  serverInfoChanged: tabEvent(tree.ServerInfoSchema.nullable(), 'serverInfo'),
  /** Of the node that is selected in the tree. */
  channelInfoChanged: tabEvent(tree.ChannelInfoSchema, 'channelInfo'),
  userInfoChanged: tabEvent(tree.UserInfoSchema, 'userInfo'),
}

/**
 * No request in this group declares a `withoutTab` answer, unlike `getTree` or `getState`, so a
 * caller gets no ready reply to fall back on when there is no tab. Most actions reply `nothing`,
 * which leaves the caller without any detail of the outcome. `createChannel` is an exception: its
 * reply is either null or a record of an incomplete channel, and callers must handle both.
 * `getNewChannelType` returns a single type as an upper limit, not a list of choices. Chat status
 * goes out through `sendPrivateChatStatus` and comes in through `privateChatStatusChanged` with
 * different schemas, so the two records are not interchangeable.
 */
const channelsAndClients = {
  /** Replies the channel's id as sent. */
  joinChannel: tabRequest(connection.JoinChannelRequestSchema, nodeId),
  createChannel: tabRequest(
    channelEdit.CreateChannelRequestSchema,
    channelEdit.IncompleteChannelSchema.nullable(),
  ),
  /** What people may make last longest. */
  getNewChannelType: tabRequest(nothing, channelEdit.ChannelTypeSchema),
  editChannel: tabRequest(channelEdit.EditChannelRequestSchema, nothing),
  getChannelEditDetails: tabRequest(
    channelEdit.GetChannelEditDetailsRequestSchema,
    channelEdit.ChannelEditDetailsSchema,
  ),
  deleteChannel: tabRequest(channelEdit.DeleteChannelRequestSchema, nothing),
  moveChannels: tabRequest(actions.MoveChannelsRequestSchema, nothing),
  subscribeChannel: tabRequest(actions.ChannelSubscribeRequestSchema, nothing),
  subscribeAllChannels: tabRequest(actions.SubscribeAllChannelsRequestSchema, nothing),

  kickClient: tabRequest(actions.KickClientRequestSchema, nothing),
  banClient: tabRequest(actions.BanClientRequestSchema, nothing),
  moveClient: tabRequest(actions.MoveClientRequestSchema, nothing),
  moveClients: tabRequest(actions.MoveClientsRequestSchema, nothing),
  editClientDescription: tabRequest(actions.EditClientDescriptionRequestSchema, nothing),
  setClientTalker: tabRequest(actions.SetClientTalkerSchema, nothing),
  setClientChannelGroup: tabRequest(actions.SetClientChannelGroupRequestSchema, nothing),
  pokeClient: tabRequest(connection.SendPokeRequestSchema, nothing),
  sendPrivateChatStatus: tabRequest(chat.SendPrivateChatStatusSchema, nothing),

  setOwnNickname: tabRequest(connection.SetOwnNicknameRequestSchema, nothing),
  setOwnChannelCommander: tabRequest(actions.SetOwnTalkFlagSchema, nothing),
  requestTalkPower: tabRequest(actions.RequestTalkPowerSchema, nothing),

  privateChatStatusChanged: tabEvent(chat.PrivateChatStatusEventSchema),
  ownStreamViewersChanged: tabEvent(actions.OwnStreamViewersSchema),
}

/**
 * There are no events in this group, so a list that a page has read stays as it was after a delete
 * or an edit until the page asks again. Lists reply arrays, and an empty result is an empty array,
 * never null. `listOfflineMessages` gives summaries, and the full record takes a
 * `getOfflineMessage` call. `createPrivilegeKey` and `createQuery` return what they made, a token
 * and the login credentials, while `createTemporaryServerPassword` returns nothing. `listClientDb`
 * and `findClientDb` share an entry schema, so one view can show both. Mind the single letter
 * between `deleteComplaint` and `deleteComplaints`, which take different records.
 */
const serverAdministration = {
  listComplaints: tabRequest(
    mayBeLeftOut(administration.ListComplaintsSchema),
    z.array(administration.ComplaintEntrySchema),
  ),
  addComplaint: tabRequest(administration.AddComplaintSchema, nothing),
  deleteComplaint: tabRequest(administration.DeleteComplaintSchema, nothing),
  /** All complaints about one client. */
  deleteComplaints: tabRequest(administration.DeleteComplaintsSchema, nothing),

  listOfflineMessages: tabRequest(nothing, z.array(administration.OfflineMessageSummarySchema)),
  getOfflineMessage: tabRequest(administration.GetOfflineMessageSchema, administration.OfflineMessageSchema),
  sendOfflineMessage: tabRequest(administration.SendOfflineMessageSchema, nothing),
  deleteOfflineMessage: tabRequest(administration.DeleteOfflineMessageSchema, nothing),

  listTemporaryServerPasswords: tabRequest(
    nothing,
    z.array(administration.TemporaryServerPasswordEntrySchema),
  ),
  createTemporaryServerPassword: tabRequest(administration.CreateTemporaryServerPasswordSchema, nothing),
  deleteTemporaryServerPassword: tabRequest(administration.DeleteTemporaryServerPasswordSchema, nothing),

  getPermissionOverview: tabRequest(
    administration.PermissionOverviewQuerySchema,
    z.array(administration.PermissionOverviewEntrySchema),
  ),
  viewServerLog: tabRequest(administration.ServerLogQuerySchema, administration.ServerLogPageSchema),

  usePrivilegeKey: tabRequest(keysBansClients.UsePrivilegeKeyRequestSchema, nothing),
  listPrivilegeKeys: tabRequest(nothing, z.array(keysBansClients.PrivilegeKeyEntrySchema)),
  createPrivilegeKey: tabRequest(
    keysBansClients.CreatePrivilegeKeyRequestSchema,
    z.object({ token: z.string() }),
  ),
  deletePrivilegeKey: tabRequest(keysBansClients.DeletePrivilegeKeyRequestSchema, nothing),
  getPrivilegeKeyActions: tabRequest(
    keysBansClients.GetPrivilegeKeyActionsSchema,
    z.array(keysBansClients.PrivilegeKeyActionSchema),
  ),
  editPrivilegeKey: tabRequest(keysBansClients.EditPrivilegeKeySchema, nothing),

  listBans: tabRequest(nothing, z.array(keysBansClients.BanEntrySchema)),
  listBanTriggers: tabRequest(
    keysBansClients.ListBanTriggersRequestSchema,
    z.array(keysBansClients.BanTriggerEntrySchema),
  ),
  deleteBan: tabRequest(keysBansClients.DeleteBanRequestSchema, nothing),
  addBan: tabRequest(keysBansClients.AddBanRequestSchema, nothing),
  editBan: tabRequest(keysBansClients.EditBanRequestSchema, nothing),

  listClientDb: tabRequest(
    mayBeLeftOut(keysBansClients.ListClientDbRequestSchema),
    z.array(keysBansClients.ClientDbEntrySchema),
  ),
  findClientDb: tabRequest(
    keysBansClients.FindClientDbRequestSchema,
    z.array(keysBansClients.ClientDbEntrySchema),
  ),
  deleteClientDb: tabRequest(keysBansClients.DeleteClientDbRequestSchema, nothing),

  listQueries: tabRequest(nothing, z.array(bots.QueryLoginEntrySchema)),
  createQuery: tabRequest(bots.CreateQueryRequestSchema, bots.QueryLoginCredentialsSchema),
  deleteQuery: tabRequest(bots.DeleteQueryRequestSchema, nothing),
}

/**
 * The replies to a download and an upload carry no result; what there is to tell about a transfer
 * travels in `fileTransferProgressed`. `deleteAvatar` has an empty payload, so a caller cannot
 * name whose avatar is meant, whereas `resolveAvatar` takes a record. The names are long because
 * they share the flat `connection` family with the other four groups; server icons have a family
 * of their own and can say `delete` and `upload`. This group is spread last, so a key repeated
 * from an earlier group would silently replace that one, with no error from TypeScript. Check the
 * other groups before adding a name.
 */
const filesAndAvatars = {
  listChannelFiles: tabRequest(files.ListChannelFilesRequestSchema, z.array(files.ChannelFileEntrySchema)),
  downloadChannelFile: tabRequest(files.DownloadChannelFileRequestSchema, nothing),
  uploadChannelFile: tabRequest(files.UploadChannelFileRequestSchema, nothing),
  deleteChannelFile: tabRequest(files.DeleteChannelFileRequestSchema, nothing),
  createChannelFolder: tabRequest(files.CreateChannelFolderRequestSchema, nothing),
  renameChannelFile: tabRequest(files.RenameChannelFileRequestSchema, nothing),
  fileTransferProgressed: tabEvent(files.FileTransferProgressSchema),

  resolveAvatar: tabRequest(files.ResolveAvatarRequestSchema, files.AvatarResolutionSchema),
  uploadAvatar: tabRequest(files.UploadAvatarRequestSchema, files.AvatarInfoSchema),
  deleteAvatar: tabRequest(nothing, nothing),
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
    getMessages: tabRequest(z.string(), z.array(chat.ChatMessageSchema), { withoutTab: [] }),
    send: tabRequest(chat.SendChatMessageSchema, chat.ChatMessageSchema),
    /** Only here: the server keeps its messages. */
    clear: tabRequest(z.string(), nothing),
    deleteMessage: tabRequest(chat.DeleteChannelChatMessageSchema, nothing),
    /** The message names its tab itself. */
    messageAdded: event(chat.ChatMessageSchema),
  },

  musicBots: {
    control: tabRequest(bots.BotPlayerActionSchema, bots.BotInfoSchema.nullable()),
    setVolume: tabRequest(bots.BotVolumeSchema, bots.BotInfoSchema.nullable()),
    seek: tabRequest(bots.BotSeekSchema, bots.BotInfoSchema.nullable()),
    selectTrack: tabRequest(bots.BotSelectTrackSchema, bots.BotInfoSchema.nullable()),
    refresh: tabRequest(nodeId, bots.BotInfoSchema.nullable()),
    create: tabRequest(bots.CreateBotRequestSchema, nothing),
    delete: tabRequest(bots.BotDeleteRequestSchema, nothing),
    addSong: tabRequest(bots.BotAddSongRequestSchema, nothing),
    addFileSong: tabRequest(bots.BotAddFileSongRequestSchema, nothing),
    removeSong: tabRequest(bots.BotRemoveSongRequestSchema, bots.BotInfoSchema.nullable()),
    getSettings: tabRequest(nodeId, bots.BotSettingsSchema),
    editSettings: tabRequest(bots.BotEditSettingsRequestSchema, nothing),
    getPermissions: tabRequest(bots.BotPermissionsRequestSchema, bots.BotPermissionsSchema),
    setPermission: tabRequest(bots.BotSetPermissionRequestSchema, nothing),
    /** Client database ids. */
    listPermissionClients: tabRequest(nodeId, z.array(z.number())),

    listPlaylists: tabRequest(nothing, z.array(bots.PlaylistEntrySchema)),
    /** Replies the new playlist's id. */
    createPlaylist: tabRequest(nothing, z.number()),
    deletePlaylist: tabRequest(bots.PlaylistIdRequestSchema, nothing),
    editPlaylist: tabRequest(bots.PlaylistEditRequestSchema, nothing),
    /** The playlist's properties as the server names them. */
    getPlaylistInfo: tabRequest(bots.PlaylistIdRequestSchema, z.record(z.string(), z.string())),
    getPlaylistPermissions: tabRequest(bots.PlaylistPermissionRequestSchema, bots.PlaylistPermissionsSchema),
    setPlaylistPermission: tabRequest(bots.PlaylistPermissionValueRequestSchema, nothing),
    /** Client database ids. */
    listPlaylistPermissionClients: tabRequest(bots.PlaylistIdRequestSchema, z.array(z.number())),
  },

  permissions: {
    getCatalog: tabRequest(nothing, permissions.PermissionCatalogSchema),
    listGroups: tabRequest(
      permissions.ListPermissionGroupsRequestSchema,
      z.array(permissions.PermissionGroupSchema),
    ),
    createGroup: tabRequest(permissions.CreatePermissionGroupSchema, permissions.PermissionGroupSchema),
    renameGroup: tabRequest(permissions.RenamePermissionGroupSchema, nothing),
    deleteGroup: tabRequest(permissions.DeletePermissionGroupSchema, nothing),
    copyGroup: tabRequest(permissions.CopyPermissionGroupSchema, permissions.PermissionGroupSchema),
    /** From one group onto another. */
    copyValues: tabRequest(permissions.CopyPermissionValuesSchema, nothing),
    listValues: tabRequest(permissions.PermissionSubjectSchema, z.array(permissions.PermissionValueSchema)),
    setValue: tabRequest(permissions.SetPermissionValueSchema, nothing),
    removeValue: tabRequest(permissions.RemovePermissionValueSchema, nothing),
    listGroupClients: tabRequest(
      permissions.PermissionGroupClientsRequestSchema,
      z.array(permissions.PermissionGroupClientSchema),
    ),
    addGroupClient: tabRequest(permissions.PermissionGroupClientMutateSchema, nothing),
    removeGroupClient: tabRequest(permissions.PermissionGroupClientMutateSchema, nothing),
    resolveClientDatabaseId: tabRequest(
      permissions.ResolveClientDatabaseIdSchema,
      z.object({ clientDatabaseId: z.number() }),
    ),
    groupsChanged: tabEvent(permissions.PermissionGroupsChangedSchema),
  },

  serverIcons: {
    resolve: tabRequest(files.ResolveServerIconRequestSchema, files.ServerIconResolutionSchema),
    list: tabRequest(nothing, files.ServerIconListSchema),
    delete: tabRequest(files.DeleteServerIconRequestSchema, nothing),
    upload: tabRequest(files.UploadServerIconRequestSchema, files.UploadServerIconResultSchema),
    pick: request(IconPickedSchema, done),
    picked: event(IconPickedSchema),
    changed: event(files.ServerIconChangedSchema),
  },

  contextMenu: {
    /** Replies the chosen entry's id, or null when people close the menu. */
    show: anyTabRequest(ShowContextMenuRequestSchema, z.string().nullable()),
  },
}
