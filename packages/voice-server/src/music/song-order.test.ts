import { expect, test } from 'vitest'
import type { Playlist, Song } from '../records/playlist.ts'
import { createSongOrder } from './song-order.ts'

test.each([
  { replayMode: 0, named: 'once', plays: [1, 2, 3] },
  { replayMode: 1, named: 'looped', plays: [1, 2, 3, 1, 2] },
  { replayMode: 2, named: 'with one song looped', plays: [1, 1, 1, 1, 1] },
])('a playlist of three that is played $named', ({ replayMode, plays }) => {
  expect(play(replayMode, 5)).toEqual(plays)
})

test('a shuffled playlist brings every song before any comes again, and none twice in a row', () => {
  const played = play(3, 30)
  for (let round = 0; round < 30; round += 3) {
    expect(new Set(played.slice(round, round + 3))).toEqual(new Set([1, 2, 3]))
  }
  for (const [at, id] of played.entries()) expect(id).not.toBe(played[at - 1])
})

function play(replayMode: number, most: number): number[] {
  const songs = [1, 2, 3].map((id) => ({ id }) as Song)
  const playlist = { songs, replayMode } as Playlist
  const order = createSongOrder(playlist)
  const played: number[] = []
  for (let song: Song | undefined = songs[0]; song && played.length < most; song = order.next()) {
    playlist.currentSongId = song.id
    order.begins(song)
    played.push(song.id)
  }
  return played
}
