import type { Song } from '../records/playlist.ts'
import { FRAME_MS } from '../studio/sound.ts'
import type { Listener, Playing } from '../studio/studio.ts'
import type { World } from '../world/world.ts'
import { createSongReader } from './song-reader.ts'

/** A connection that has held so long is worth another try. */
const HELD_MS = 10_000

export type Ending = 'is over' | 'has broken off' | 'cannot be played'

type Options = Pick<Listener, 'played' | 'failed'> & {
  fromMs: number
  volume: number
  isHeard: boolean
  /** What a station says that it plays. */
  onTitle(title: string): void
  ended(how: Ending): void
}

/** Lets a song sound from some place on, wherever it comes from. */
export function perform(world: World, { source, durationMs }: Song, options: Options): Playing {
  const { fromMs, volume, isHeard, played, failed, onTitle, ended } = options
  const setting = { volume, isHeard }
  if ('tune' in source) {
    const score = { tune: source.tune, fromMs }
    const listener = { played, failed, ended: () => ended('is over'), read: async () => null }
    return world.studio.play(score, setting, listener)
  }

  const reader = createSongReader(world, { ...source, fromMs, onTitle })
  let playedMs = 0
  const sound = world.studio.play('mp3', setting, {
    played(count, packet) {
      playedMs += FRAME_MS
      played(count, packet)
    },
    failed,
    ended: () => ended(howItEnded()),
    read: reader.read,
  })
  return {
    ...sound,
    stop() {
      sound.stop()
      reader.close()
    },
  }

  function howItEnded(): Ending {
    const isStation = durationMs === 0
    if (playedMs > HELD_MS && (reader.hasFailed() || isStation)) return 'has broken off'
    const isEmpty = playedMs === 0 && fromMs === 0
    return reader.hasFailed() || isEmpty ? 'cannot be played' : 'is over'
  }
}
