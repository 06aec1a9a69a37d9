import type { IncomingHttpHeaders } from 'node:http'
import { Refusal } from '../errors.ts'
import type { SongPlace } from '../records/playlist.ts'
import type { World } from '../world/world.ts'
import { withoutTitles } from './station-titles.ts'
import { fetchFromWeb } from './web.ts'

/** No station has reason to tell a title with every breath. */
const LEAST_BETWEEN_TITLES = 1024

export type SongBytes = {
  bytes: AsyncIterable<Uint8Array>
  /** Of the whole song. Unknown for a live stream. */
  size?: number
  headers: IncomingHttpHeaders
}
type Options = {
  fromByte?: number
  signal: AbortSignal
  /** What a station plays now. */
  onTitle?(title: string): void
}

export async function openSong(world: World, place: SongPlace, options: Options): Promise<SongBytes> {
  const { fromByte = 0, signal, onTitle = () => {} } = options
  if ('path' in place) {
    const file = world.files.find(place.channelId, place.path)
    if (!file || file.isFolder) throw new Refusal('noSuchFile')
    return { bytes: skip(world.files.read(file), fromByte), size: file.size, headers: {} }
  }
  const mayBePrivate = !world.isReachable
  const response = await fetchFromWeb(place.url, { mayBePrivate, fromByte, signal })
  const { headers, statusCode } = response
  const isPart = statusCode === 206
  const length = Number(headers['content-length']) || undefined
  const size = isPart ? Number(headers['content-range']?.split('/')[1]) || undefined : length
  const titlesEvery = Number(headers['icy-metaint'] ?? 0)
  if (titlesEvery > 0 && titlesEvery < LEAST_BETWEEN_TITLES) throw new Refusal('songUnplayable')
  const bytes = titlesEvery > 0 ? withoutTitles(response, titlesEvery, onTitle) : response
  return { bytes: isPart ? bytes : skip(bytes, fromByte), size, headers }
}

/** Not every server lets us begin in the middle. */
async function* skip(bytes: AsyncIterable<Uint8Array>, count: number): AsyncGenerator<Uint8Array> {
  let left = count
  for await (const chunk of bytes) {
    if (left < chunk.length) yield chunk.subarray(left)
    left = Math.max(0, left - chunk.length)
  }
}
