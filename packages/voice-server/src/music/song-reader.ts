import type { SongPlace } from '../records/playlist.ts'
import { byteAt, type Mp3Extent } from '../studio/mp3/length.ts'
import type { World } from '../world/world.ts'
import { openSong } from './song-bytes.ts'

const SILENCE_LIMIT_MS = 15_000
/** Some servers send their songs in crumbs. */
const PIECE_BYTES = 8 * 1024

type Options = {
  place: SongPlace
  /** Unknown for a live stream. */
  extent?: Mp3Extent
  fromMs: number
  onTitle(title: string): void
}

/** Brings a song piece by piece while it plays. Whoever opens it closes it. */
export function createSongReader(world: World, { place, extent, fromMs, onTitle }: Options) {
  const ending = new AbortController()
  const { signal } = ending
  const pieces = open()
  let hasFailed = false

  async function* open(): AsyncGenerator<Uint8Array> {
    const fromByte = extent && byteAt(extent, fromMs)
    const { bytes } = await openSong(world, place, { fromByte, signal, onTitle })
    yield* bytes
  }

  return {
    /** Null when there is no more, or when it has failed. */
    async read(): Promise<Uint8Array | null> {
      const limit = setTimeout(() => ending.abort(), SILENCE_LIMIT_MS)
      const gathered: Uint8Array[] = []
      let bytes = 0
      try {
        for (let next = await pieces.next(); !next.done; next = await pieces.next()) {
          gathered.push(next.value)
          bytes += next.value.length
          if (bytes >= PIECE_BYTES) break
        }
      } catch {
        hasFailed = true
      } finally {
        clearTimeout(limit)
      }
      return bytes > 0 ? new Uint8Array(Buffer.concat(gathered)) : null
    },
    hasFailed: () => hasFailed,
    close(): void {
      ending.abort()
      void pieces.return(undefined).catch(() => {})
    },
  }
}
