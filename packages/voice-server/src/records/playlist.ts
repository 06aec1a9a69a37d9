import type { Mp3Extent } from '../studio/mp3/length.ts'
import type { TuneName } from '../studio/tunes.ts'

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
