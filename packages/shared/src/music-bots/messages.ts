/*
 * Lists the messages for music bots and their playlists, with a zod schema for the payload and the
 * reply. Player commands answer with the bot's info after the request, or null, so a caller can
 * redraw from the reply. Bots are addressed by their id in the channel tree, playlists by a
 * positive number, and the two sets of permission messages follow that same split.
 */
import { z } from 'zod'
import { nodeId } from '../channel-tree/records.ts'
import { tabEvent, tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  BotAddFileSongRequestSchema,
  BotAddSongRequestSchema,
  BotDeleteRequestSchema,
  BotEditSettingsRequestSchema,
  BotInfoSchema,
  BotPermissionsRequestSchema,
  BotPermissionsSchema,
  BotPlayerActionSchema,
  BotRemoveSongRequestSchema,
  BotSeekSchema,
  BotSelectTrackSchema,
  BotSetPermissionRequestSchema,
  BotVolumeSchema,
  CreateBotRequestSchema,
  KnownBotSettingsSchema,
  PlaylistEditRequestSchema,
  PlaylistEntrySchema,
  PlaylistIdRequestSchema,
  PlaylistPermissionRequestSchema,
  PlaylistPermissionsSchema,
  PlaylistPermissionValueRequestSchema,
} from './records.ts'

/**
 * `playerChanged` carries just the bot's id, so a listener must ask for the info to learn what is
 * new. `getSettings` may include `playlistRefusal`, and the playlist settings are then defaults
 * and not the server's values; an editor that sends them all back would write those defaults.
 * `editSettings` needs `botId` and takes any part of the rest: { botId: 'u-7', replayMode: 3 }
 * changes the replay mode alone. In both messages that set a permission, a null value removes it,
 * whereas 0 is stored as a value.
 */
export const musicBots = {
  'connection.getBotInfo': tabRequest(nodeId, BotInfoSchema.nullable()),
  /** Subscribes to the bot and reads its playlist too. */
  'connection.loadBotInfo': tabRequest(nodeId, BotInfoSchema.nullable()),
  'musicBots.control': tabRequest(BotPlayerActionSchema, BotInfoSchema.nullable()),
  'musicBots.setVolume': tabRequest(BotVolumeSchema, BotInfoSchema.nullable()),
  'musicBots.seek': tabRequest(BotSeekSchema, BotInfoSchema.nullable()),
  'musicBots.selectTrack': tabRequest(BotSelectTrackSchema, BotInfoSchema.nullable()),
  'musicBots.refresh': tabRequest(nodeId, BotInfoSchema.nullable()),
  /** The server has told news of a player whose bot is selected in the tree. */
  'musicBots.playerChanged': tabEvent(z.object({ botId: nodeId })),
  'musicBots.create': tabRequest(CreateBotRequestSchema, nothing),
  'musicBots.delete': tabRequest(BotDeleteRequestSchema, nothing),
  'musicBots.addSong': tabRequest(BotAddSongRequestSchema, nothing),
  'musicBots.addFileSong': tabRequest(BotAddFileSongRequestSchema, nothing),
  'musicBots.removeSong': tabRequest(BotRemoveSongRequestSchema, BotInfoSchema.nullable()),
  'musicBots.getSettings': tabRequest(nodeId, KnownBotSettingsSchema),
  'musicBots.editSettings': tabRequest(BotEditSettingsRequestSchema, nothing),
  'musicBots.getPermissions': tabRequest(BotPermissionsRequestSchema, BotPermissionsSchema),
  'musicBots.setPermission': tabRequest(BotSetPermissionRequestSchema, nothing),
  /** Client database ids. */
  'musicBots.listPermissionClients': tabRequest(nodeId, z.array(z.number())),

  'musicBots.listPlaylists': tabRequest(nothing, z.array(PlaylistEntrySchema)),
  /** Replies the new playlist's id. */
  'musicBots.createPlaylist': tabRequest(nothing, z.number()),
  'musicBots.deletePlaylist': tabRequest(PlaylistIdRequestSchema, nothing),
  'musicBots.editPlaylist': tabRequest(PlaylistEditRequestSchema, nothing),
  /** The playlist's properties as the server names them. */
  'musicBots.getPlaylistInfo': tabRequest(PlaylistIdRequestSchema, z.record(z.string(), z.string())),
  'musicBots.getPlaylistPermissions': tabRequest(PlaylistPermissionRequestSchema, PlaylistPermissionsSchema),
  'musicBots.setPlaylistPermission': tabRequest(PlaylistPermissionValueRequestSchema, nothing),
  /** Client database ids. */
  'musicBots.listPlaylistPermissionClients': tabRequest(PlaylistIdRequestSchema, z.array(z.number())),
}
