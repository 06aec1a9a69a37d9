import type { ServerSubject } from '../../session/subject.ts'
import { getBotInfo, requirePlaylistOf } from './bot-info.ts'
import { createDuradAro, deleteDuradAro } from './bots.ts'
import {
  getBotPermissions,
  getPlaylistPermissions,
  listBotPermissionClients,
  listPlaylistPermissionClients,
  setPlaylistPermission,
} from './permissions.ts'
import { controlBot, refreshBotInfo, seekBot, selectBotTrack, setBotVolume } from './player.ts'
import { captureDuradAroNotification, forgetLastSong } from './player-rows.ts'
import { createPlaylist, deletePlaylist, editPlaylist, getPlaylistInfo, listPlaylists } from './playlists.ts'
import { editBotSettings, getBotSettings } from './settings.ts'
import { addBotFileSong, addBotSong, removeBotSong } from './song-changes.ts'
import { captureAddedSong, captureListedSong, removePlaylistEntry } from './songs.ts'

/** Clients of the server that play songs into their channels. */
export const musicBots = {
  commands: {
    'notifymusic*': captureDuradAroNotification,
    notifycliententerview: forgetLastSong,
    notifyclientupdated: forgetLastSong,
    notifyplaylistsonglist: captureListedSong,
    notifyplaylistsongadd: captureAddedSong,
    notifyplaylistsongremove: removePlaylistEntry,
  },
  requests: {
    'connection.getBotInfo': (botId, { session }) => getBotInfo(session, botId, { mode: 'cached' }),
    'connection.loadBotInfo': (botId, { session }) => getBotInfo(session, botId),
    'musicBots.refresh': (botId, { session }) => refreshBotInfo(session, botId),

    'musicBots.control': ({ botId, action }, { session }) => controlBot(session, botId, action),
    'musicBots.setVolume': ({ botId, volume }, { session }) => setBotVolume(session, botId, volume),
    'musicBots.seek': ({ botId, position }, { session }) => seekBot(session, botId, position),
    'musicBots.selectTrack': ({ botId, trackId }, { session }) => selectBotTrack(session, botId, trackId),

    'musicBots.create': ({ channelId }, { session }) => createDuradAro(session, channelId),
    'musicBots.delete': ({ botId }, { session }) => deleteDuradAro(session, botId),
    'musicBots.getSettings': (botId, { session }) => getBotSettings(session, botId),
    'musicBots.editSettings': (request, { session }) => editBotSettings(session, request),

    'musicBots.addSong': ({ botId, url }, { session }) => addBotSong(session, botId, url),
    'musicBots.addFileSong': (request, { session }) => addBotFileSong(session, request),
    'musicBots.removeSong': ({ botId, trackId }, { session }) => removeBotSong(session, botId, trackId),

    'musicBots.getPermissions': (request, { session }) => getBotPermissions(session, request),
    'musicBots.setPermission': ({ botId, ...power }, { session }) =>
      setPlaylistPermission(session, { playlistId: requirePlaylistOf(session, botId), ...power }),
    'musicBots.listPermissionClients': (botId, { session }) => listBotPermissionClients(session, botId),

    'musicBots.listPlaylists': (_, { session }) => listPlaylists(session),
    'musicBots.createPlaylist': (_, { session }) => createPlaylist(session),
    'musicBots.deletePlaylist': ({ playlistId }, { session }) => deletePlaylist(session, playlistId),
    'musicBots.editPlaylist': (request, { session }) => editPlaylist(session, request),
    'musicBots.getPlaylistInfo': ({ playlistId }, { session }) => getPlaylistInfo(session, playlistId),
    'musicBots.getPlaylistPermissions': (request, { session }) => getPlaylistPermissions(session, request),
    'musicBots.setPlaylistPermission': (request, { session }) => setPlaylistPermission(session, request),
    'musicBots.listPlaylistPermissionClients': ({ playlistId }, { session }) =>
      listPlaylistPermissionClients(session, playlistId),
  },
} satisfies ServerSubject
