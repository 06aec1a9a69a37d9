import { decodeCommand, type RowOut } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { readNewSong } from '../music/new-song.ts'
import { addPlaylist, mustHaveRoom, playlistRow, putSong, removeSong, songRow } from '../music/playlists.ts'
import { botWith, mayWith, mustHaveOver } from '../music/powers.ts'
import type { Playlist, Song, SongPlace } from '../records/playlist.ts'
import { logEvent } from '../world/log.ts'
import { tellLongList } from '../world/notify.ts'
import { mustHave } from '../world/permissions.ts'
import { filledText, shortText, wholeNumber } from '../world/values.ts'
import type { World } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'
import { placeOf } from './files.ts'

const MOST_TITLE_CHARACTERS = 128
const MOST_DESCRIPTION_CHARACTERS = 1024
const MOST_ADDRESS_CHARACTERS = 2000
const VIEW = 'i_playlist_view_power'

export const playlists: Commands = {
  playlistlist: ({ world, client, reply }) => {
    const visible = [...world.playlists.values()].filter((playlist) => mayWith(world, client, playlist, VIEW))
    if (visible.length === 0) throw new Refusal('emptyResult')
    reply(
      visible.map((playlist) => listedRow(world, playlist)),
      'notifyplaylistlist',
    )
  },

  playlistcreate: (ask) => {
    const { world, client, reply } = ask
    mustHave(world, client, 'b_playlist_create')
    const { id, title } = addPlaylist(world, 'Playlist', client)
    reply({ playlist_id: id }, 'notifyplaylistcreated')
    logEvent(ask, 'client', 'playlist created', { playlist: title })
  },

  playlistdelete: (ask) => {
    const playlist = playlistNamed(ask, 'i_playlist_delete_power')
    if (botWith(ask.world, playlist)) throw new Refusal('playlistOfBot')
    ask.world.playlists.delete(playlist.id)
    logEvent(ask, 'client', 'playlist deleted', { playlist: playlist.title })
  },

  playlistinfo: (ask) => ask.reply(playlistRow(playlistNamed(ask, VIEW)), 'notifyplaylistinfo'),

  playlistedit: (ask) => {
    const playlist = playlistNamed(ask, 'i_playlist_modify_power')
    const { row } = ask
    const changes: Partial<Playlist> = {}
    if (row.playlist_title !== undefined)
      changes.title = filledText(row.playlist_title, 'playlist_title', MOST_TITLE_CHARACTERS)
    if (row.playlist_description !== undefined)
      changes.description = shortText(row.playlist_description, MOST_DESCRIPTION_CHARACTERS)
    if (row.playlist_replay_mode !== undefined)
      changes.replayMode = wholeNumber(row.playlist_replay_mode, 0, 3)
    if (row.playlist_max_songs !== undefined) changes.mostSongs = wholeNumber(row.playlist_max_songs, -1)
    if (row.playlist_flag_delete_played !== undefined)
      changes.deletesPlayed = row.playlist_flag_delete_played === '1'
    Object.assign(playlist, changes)
  },

  /** Whoever follows a playlist hears of every song that comes or goes. */
  playlistsetsubscription: (ask) => void ask.client.follows.add(playlistNamed(ask, VIEW)),

  playlistsonglist: async (ask) => {
    const playlist = playlistNamed(ask, VIEW)
    const rows = playlist.songs.map((song) => songRow(playlist, song))
    await tellLongList(ask.client, 'notifyplaylistsonglist', rows)
  },

  playlistsongadd: async (ask) => {
    const { world, client } = ask
    const playlist = playlistNamed(ask, 'i_playlist_song_add_power')
    mustHaveRoom(world, client, playlist)
    const song = await readNewSong(world, songPlace(ask))
    // Others go on meanwhile.
    mustHaveRoom(world, client, playlistNamed(ask, 'i_playlist_song_add_power'))
    putSong(world, playlist, song)
    botWith(world, playlist)?.player.show()
  },

  playlistsongremove: (ask) => {
    const playlist = playlistNamed(ask, 'i_playlist_song_remove_power')
    const song = songNamed(ask, playlist)
    const bot = botWith(ask.world, playlist)
    if (bot) bot.player.drop(song)
    else removeSong(ask.world, playlist, song)
  },

  playlistsongsetcurrent: (ask) => {
    const playlist = playlistNamed(ask, 'i_client_music_play_power')
    const song = songNamed(ask, playlist)
    const bot = botWith(ask.world, playlist)
    if (bot) bot.player.choose(song)
    else playlist.currentSongId = song.id
  },
}

function listedRow(world: World, playlist: Playlist): RowOut {
  const { id, title, owner, needed } = playlist
  const asked = (name: string) => needed.get(`i_playlist_${name}_power`) ?? 0
  return {
    playlist_id: id,
    playlist_title: title,
    playlist_type: 0,
    playlist_bot_id: botWith(world, playlist)?.client.person.databaseId ?? 0,
    playlist_owner_dbid: owner.databaseId,
    playlist_owner_name: owner.nickname,
    needed_power_modify: asked('needed_modify'),
    needed_power_permission_modify: asked('needed_permission_modify'),
    needed_power_delete: asked('needed_delete'),
    needed_power_song_add: asked('song_needed_add'),
    needed_power_song_move: asked('song_needed_move'),
    needed_power_song_remove: asked('song_needed_remove'),
  }
}

/** Refuses it to whoever lacks the power over it. */
export function playlistNamed({ world, client, row }: Ask, power?: string): Playlist {
  const playlist = world.playlists.get(Number(row.playlist_id))
  if (!playlist) throw new Refusal('noSuchPlaylist')
  if (power) mustHaveOver(world, client, playlist, power)
  return playlist
}

/** A file of a channel is named by three words, which are escaped for themselves. */
function songPlace(ask: Ask): SongPlace {
  const url = filledText(ask.row.url, 'url', MOST_ADDRESS_CHARACTERS)
  if (ask.row.type !== 'channel') return { url }
  const { cid = '0', path = '/', name = '' } = decodeCommand(`file ${url}`).rows[0]!
  return placeOf({ ...ask, row: { cid } }, `${path}/${name}`, 'download')
}

function songNamed({ row }: Ask, { songs }: Playlist): Song {
  const song = songs.find(({ id }) => id === Number(row.song_id))
  if (!song) throw new Refusal('noSuchSong')
  return song
}
