import { setTimeout as delay } from 'node:timers/promises'
import type { BotSong } from '@brondal/shared/music-bots/records.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import { WeighedMap } from '../../session/model/weighed-map.ts'
import type { Session } from '../../session/session.ts'
import { execDuradAroCommand } from './quiet-command.ts'

/** By their ids, in the order of the playlist. */
type Songs = WeighedMap<number, BotSong>

/** Some 5000 songs. All of them go to the page every few seconds. */
const MOST_KEPT = 8_000_000
const MOST_CHARACTERS = 2_000
/** Some servers say that all went well before they send the songs. */
const LATE_SONGS_MS = 250

const keptPlaylists = keptForConnection(() => ({
  /** Of those that people have looked at. */
  songs: new Map<number, Songs>(),
  loading: new Map<number, Promise<void>>(),
  /** The list that is on its way. It takes the place of the old one as a whole. */
  arriving: undefined as { playlistId: number; songs: Songs } | undefined,
  /** Servers name the playlist in its first song only. */
  latestId: 0,
}))

/** Undefined as long as nobody has looked at the playlist. */
export function songsOf(session: Session, playlistId: number): BotSong[] | undefined {
  const songs = keptPlaylists(session).songs.get(playlistId)
  return songs && [...songs.values()]
}

/** Reads the songs of a playlist, and follows them from then on. Whoever asks meanwhile waits for the same answer. */
export function ensureDuradAroPlaylist(
  session: Session,
  playlistId: number,
  { force = false } = {},
): Promise<void> {
  const { songs, loading } = keptPlaylists(session)
  if (playlistId <= 0 || (!force && songs.has(playlistId))) return Promise.resolve()
  const running = loading.get(playlistId)
  if (running) return running
  const others = Promise.all(loading.values())
  const load = others.then(() => loadSongs(session, playlistId)).finally(() => loading.delete(playlistId))
  loading.set(playlistId, load)
  return load
}

async function loadSongs(session: Session, playlistId: number): Promise<void> {
  const kept = keptPlaylists(session)
  const playlist = { playlist_id: playlistId }
  await execDuradAroCommand(session, 'playlistsetsubscription', playlist, 'musicBots.playlistNotFollowed')

  const songs: Songs = new WeighedMap()
  kept.arriving = { playlistId, songs }
  kept.latestId = playlistId
  const list = { ...playlist, 'extract-metadata': true }
  const isTold = await execDuradAroCommand(session, 'playlistsonglist', list, 'musicBots.playlistNotRead')
  if (isTold && songs.size === 0) await delay(LATE_SONGS_MS)
  kept.arriving = undefined
  if (isTold) kept.songs.set(playlistId, songs)
}

export function captureListedSong(session: Session, row: NotifyRow): void {
  const kept = keptPlaylists(session)
  const playlistId = playlistOf(session, row)
  kept.latestId = playlistId
  const isAwaited = kept.arriving?.playlistId === playlistId
  const songs = isAwaited ? kept.arriving?.songs : kept.songs.get(playlistId)
  // Somebody may have added it right before. The list tells its place.
  if (isAwaited) songs?.delete(parseInteger(row.song_id, 0))
  putSong(songs, row)
}

export function captureAddedSong(session: Session, row: NotifyRow): void {
  for (const songs of listsOf(session, row)) putSong(songs, row)
}

export function removePlaylistEntry(session: Session, row: NotifyRow): void {
  for (const songs of listsOf(session, row)) songs.delete(parseInteger(row.song_id, 0))
}

/** What we know of the playlist that the row is about, and what is on its way. */
function listsOf(session: Session, row: NotifyRow): Songs[] {
  const { songs, arriving } = keptPlaylists(session)
  const playlistId = playlistOf(session, row)
  const next = arriving?.playlistId === playlistId ? arriving.songs : undefined
  return [songs.get(playlistId), next].filter((list) => list !== undefined)
}

const playlistOf = (session: Session, row: NotifyRow) =>
  parseInteger(row.playlist_id, 0) || keptPlaylists(session).latestId

/** A song that is there already keeps its place. */
function putSong(songs: Songs | undefined, row: NotifyRow): void {
  const id = parseInteger(row.song_id, 0)
  if (!songs || id <= 0 || songs.weight > MOST_KEPT) return
  const thumbnailUrl = imageIn(row.song_metadata_thumbnail_url)
  songs.set(id, {
    id,
    title: firstText(row.song_metadata_title, row.song_title, row.song_url),
    description: firstText(row.song_metadata_description, row.song_description, row.song_url_loader),
    url: firstText(row.song_url),
    ...(thumbnailUrl && { thumbnailUrl }),
    duration: parseInteger(row.song_metadata_length ?? row.song_length, 0),
  })
}

export const firstText = (...texts: (string | undefined)[]) =>
  (texts.find(Boolean) ?? '').slice(0, MOST_CHARACTERS)

/** Servers write "none" for no picture. */
export const imageIn = (url: string | undefined) => (url === 'none' ? '' : firstText(url))
