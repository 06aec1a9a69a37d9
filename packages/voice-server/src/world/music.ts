import type { RowOut } from '@brondal/voice-link/command-text.ts'
import type { Song } from '../records/playlist.ts'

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
