import { Refusal } from '../errors.ts'
import type { Song, SongPlace } from '../records/playlist.ts'
import { findFrame } from '../studio/mp3/frames.ts'
import { readExtent } from '../studio/mp3/length.ts'
import { cleanText, endOfTag, readTag } from '../studio/mp3/tag.ts'
import type { World } from '../world/world.ts'
import { openSong, type SongBytes } from './song-bytes.ts'

/** Whoever adds a song waits for it. */
const ANSWER_WITHIN_MS = 4000
const HEAD_BYTES = 64 * 1024
const SEARCHED_EVERY_BYTES = 4 * 1024

/** Looks whether bots can play what is there, and what it is. */
export async function readNewSong(world: World, place: SongPlace): Promise<Omit<Song, 'id'>> {
  const ending = new AbortController()
  const limit = setTimeout(() => ending.abort(), ANSWER_WITHIN_MS)
  const { signal } = ending
  try {
    const song = await openSong(world, place, { signal })
    const { size, headers } = song
    if (/^text\/html/i.test(headers['content-type'] ?? '')) throw new Refusal('songIsPage')
    const start = await readHead(song)
    const tag = readTag(start)
    // A cover may stand before the sound, and is large.
    const isFar = tag.end + HEAD_BYTES / 2 > start.length && start.length === HEAD_BYTES
    const sound = isFar
      ? await readHead(await openSong(world, place, { signal, fromByte: tag.end }))
      : start.subarray(tag.end)
    const first = findFrame(sound)
    if (first === undefined) throw new Refusal('songUnplayable')
    const startsAt = tag.end + first
    const extent =
      size && size > startsAt ? readExtent(sound.subarray(first), startsAt, size - startsAt) : undefined
    return {
      title: tag.title || cleanText(String(headers['icy-name'] ?? '')) || nameOf(place),
      description: tag.artist,
      source: { place, extent },
      durationMs: extent?.durationMs ?? 0,
    }
  } catch (error) {
    const isOfNetwork = (error as NodeJS.ErrnoException).code !== undefined
    throw isOfNetwork || signal.aborted ? new Refusal('songUnreachable') : error
  } finally {
    clearTimeout(limit)
    ending.abort()
  }
}

/** As much as it takes to find the sound: stations bring little at a time. */
async function readHead({ bytes }: SongBytes): Promise<Uint8Array> {
  const head = new Uint8Array(HEAD_BYTES)
  let length = 0
  let searched = 0
  for await (const piece of bytes) {
    const part = piece.subarray(0, HEAD_BYTES - length)
    head.set(part, length)
    length += part.length
    if (length === HEAD_BYTES) break
    if (length < searched + SEARCHED_EVERY_BYTES) continue
    searched = length
    const found = head.subarray(0, length)
    if (findFrame(found, endOfTag(found)) !== undefined) break
  }
  return head.subarray(0, length)
}

/** The name of the file, or of the server where there is none. */
function nameOf(place: SongPlace): string {
  if ('path' in place) return withoutEnding(place.path)
  const { pathname, hostname } = new URL(place.url)
  return withoutEnding(decoded(pathname)) || hostname
}

const withoutEnding = (path: string) =>
  cleanText(path.slice(path.lastIndexOf('/') + 1).replace(/\.\w{1,5}$/, ''))

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
