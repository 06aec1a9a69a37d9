import type { Playlist, Song } from '../records/playlist.ts'
import { ReplayMode } from './playlists.ts'

/** Which song follows on the current one. It knows what has been played, since shuffling leaves nothing out. */
export function createSongOrder(playlist: Playlist) {
  const played = new Set<number>()

  /** The song before or after the current one, for people who skip. The list is a ring to them. */
  function neighbour(direction: 1 | -1): Song | undefined {
    const { songs, currentSongId, replayMode } = playlist
    const fresh = songs.filter(({ id }) => id !== currentSongId && !played.has(id))
    if (replayMode === ReplayMode.shuffle && direction === 1 && fresh.length > 0) {
      return fresh[Math.floor(Math.random() * fresh.length)]
    }
    const position = songs.findIndex(({ id }) => id === currentSongId)
    return songs.at((position + direction) % songs.length)
  }

  return {
    neighbour,

    /** What comes when the current song has ended by itself. Nothing does at the end of a list that is played once. */
    next(): Song | undefined {
      const { songs, currentSongId, replayMode } = playlist
      if (replayMode === ReplayMode.singleLooped) return songs.find(({ id }) => id === currentSongId)
      if (replayMode === ReplayMode.once && songs.at(-1)?.id === currentSongId) return undefined
      return neighbour(1)
    },

    begins({ id }: Song): void {
      played.add(id)
      // Each comes once before any comes again.
      if (playlist.songs.every((song) => played.has(song.id))) played.clear()
    },
  }
}
