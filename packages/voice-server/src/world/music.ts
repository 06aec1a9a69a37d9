import type { Mp3Extent } from '../studio/mp3/length.ts'
import type { TuneName } from '../studio/tunes.ts'
import type { RowOut } from './notify.ts'
import type { Client } from './world.ts'

/** A client without a connection that plays its playlist to its channel. */
export type MusicBot = {
  client: Client
  playlist: Playlist
  player: Player
  /** Its channel goes. Where it waits then, nobody has asked for music. */
  retreat(): void
}

/** Plays a playlist to the channel where the client of a bot is. */
export type Player = {
  row(): RowOut
  play(): void
  pause(): void
  stop(): void
  /** Skips to the song before or after this one. */
  skip(direction: 1 | -1): void
  seekBy(distanceMs: number): void
  /** Goes to the beginning of a song, and plays it if the one before was playing. */
  choose(song: Song | undefined): void
  /** Takes a song out of the playlist. If it is the current one, the next takes its place. */
  drop(song: Song): void
  setVolume(volume: number): void
  /** Tells everybody who sees the bot how it stands. */
  show(): void
}

export type Playlist = {
  id: number
  title: string
  description: string
  owner: { databaseId: number; nickname: string }
  replayMode: number
  /** -1 for no limit. */
  mostSongs: number
  deletesPlayed: boolean
  songs: Song[]
  /** 0 while there is none. */
  currentSongId: number
  /** What it asks of everybody, by the names of permissions. */
  needed: Map<string, number>
  /** What single people may do with it, by their database ids. */
  given: Map<number, Map<string, number>>
}

export type Song = {
  id: number
  title: string
  /** Who made it, or where it comes from. */
  description: string
  source: SongSource
  /** 0 for a live stream, which has no end. */
  durationMs: number
}
/** One of our own tunes, or an MP3. Only a live stream has no extent. */
type SongSource = { tune: TuneName } | { place: SongPlace; extent?: Mp3Extent }
/** Where the bytes of a song are: a file of a channel, or an address. */
export type SongPlace = { channelId: number; path: string } | { url: string }
