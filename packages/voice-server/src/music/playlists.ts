import { record } from '@brondal/serving/records/record.ts'
import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import type { Playlist, Song } from '../records/playlist.ts'
import { notesOf, TUNES, type TuneName } from '../studio/tunes.ts'
import { tell } from '../world/notify.ts'
import { isStranger } from '../world/people.ts'
import { type Client, nextId, type World } from '../world/world.ts'
import { mayWith } from './powers.ts'

/** How it goes on after a song. */
export const ReplayMode = { once: 0, looped: 1, singleLooped: 2, shuffle: 3 } as const

const MOST_PLAYLISTS = 200
/** They are written down with everything else. */
const MOST_SONGS_OF_ALL = 5000
const MOST_ADDRESS_CHARACTERS = 1_000_000
/** The rest is for those with a group. */
const SHARE_OF_STRANGERS = 0.9

export function addPlaylist(world: World, title: string, owner: Client | null): Playlist {
  if (world.playlists.size >= MOST_PLAYLISTS) throw new Refusal('tooManyPlaylists')
  const playlist: Playlist = record({
    id: nextId(world, 'playlist'),
    title,
    description: '',
    owner: {
      databaseId: owner?.person.databaseId ?? 0,
      nickname: owner?.properties.client_nickname ?? '',
    },
    replayMode: ReplayMode.looped,
    mostSongs: -1,
    deletesPlayed: false,
    songs: [],
    currentSongId: 0,
    needed: new Map(),
    given: new Map(),
  })
  world.playlists.set(playlist.id, playlist)
  return playlist
}

/** So that there is something to hear before anybody has added a song. */
export function addTunes(world: World, playlist: Playlist): void {
  for (const name of Object.keys(TUNES) as TuneName[]) {
    const { title, origin } = TUNES[name]
    const { durationMs } = notesOf(TUNES[name])
    putSong(world, playlist, { title, description: origin, source: { tune: name }, durationMs })
  }
}

export function mustHaveRoom({ playlists }: World, { person }: Client, { songs, mostSongs }: Playlist): void {
  const all = [...playlists.values()].flatMap((playlist) => playlist.songs)
  const addressCharacters = all.reduce((sum, song) => sum + addressOf(song).length, 0)
  const isFull = mostSongs > 0 && songs.length >= mostSongs
  const used = Math.max(all.length / MOST_SONGS_OF_ALL, addressCharacters / MOST_ADDRESS_CHARACTERS)
  if (isFull || used >= (isStranger(person) ? SHARE_OF_STRANGERS : 1)) throw new Refusal('playlistFull')
}

export function putSong(world: World, playlist: Playlist, song: Omit<Song, 'id'>): void {
  const added = { id: nextId(world, 'song'), ...song }
  playlist.songs = [...playlist.songs, added]
  playlist.currentSongId ||= added.id
  tell(followersOf(world, playlist), 'notifyplaylistsongadd', songRow(playlist, added))
}

export function removeSong(world: World, playlist: Playlist, song: Song): void {
  playlist.songs = playlist.songs.filter((other) => other !== song)
  const row = { playlist_id: playlist.id, song_id: song.id }
  tell(followersOf(world, playlist), 'notifyplaylistsongremove', row)
}

export function currentSong({ songs, currentSongId }: Playlist): Song | undefined {
  return songs.find(({ id }) => id === currentSongId)
}

function followersOf(world: World, playlist: Playlist): Client[] {
  return [...world.clients.values()].filter(
    (client) => client.follows.has(playlist) && mayWith(world, client, playlist, 'i_playlist_view_power'),
  )
}

export function playlistRow({ id, title, description, ...playlist }: Playlist): RowOut {
  return {
    playlist_id: id,
    playlist_title: title,
    playlist_description: description,
    playlist_replay_mode: playlist.replayMode,
    playlist_max_songs: playlist.mostSongs,
    playlist_flag_delete_played: playlist.deletesPlayed,
    playlist_current_song_id: playlist.currentSongId,
  }
}

export function songRow({ id }: Playlist, song: Song): RowOut {
  const song_url_loader = 'place' in song.source && song.source.extent ? 'MP3' : ''
  return { playlist_id: id, ...songTexts(song), song_url_loader, song_length: song.durationMs }
}

/** As lists and players name a song. */
export function songTexts(song: Song | undefined): RowOut {
  return {
    song_id: song?.id ?? 0,
    song_url: song ? addressOf(song) : '',
    song_title: song?.title ?? '',
    song_description: song?.description ?? '',
  }
}

function addressOf({ source }: Song): string {
  if ('tune' in source) return ''
  return 'url' in source.place ? source.place.url : source.place.path
}
