import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { keptForClients } from '../../session/kept.ts'
import type { SessionModel } from '../../session/model/model.ts'
import type { Session } from '../../session/session.ts'

// What a bot plays stands among the properties of its client, whoever has told it. The tree and the lamps read it there.

const PLAYER_KEY = /^(?:player|song)_|^client_playlist_id$/

const TEXTS_OF_SONG = [
  'player_title',
  'song_title',
  'song_metadata_title',
  'player_description',
  'song_description',
  'song_metadata_description',
  'song_thumbnail',
  'song_metadata_thumbnail_url',
]

/** What each bot has played last. */
const keptSongs = keptForClients<string>()

/** News of a player, in which servers name the bot by its database id. */
export function captureDuradAroNotification(session: Session, row: NotifyRow): void {
  const clientId = findDuradAroClientId(session.model, parseInteger(row.bot_id, 0))
  const news = Object.entries(row).filter(([key]) => PLAYER_KEY.test(key))
  if (!clientId) return
  captureBotRow(session, { ...Object.fromEntries(news), clid: String(clientId) })
  const botId = `u-${clientId}`
  if (session.model.selectedNodeId === botId) session.broadcast('musicBots.playerChanged', { botId })
}

export function captureBotRow(session: Session, row: NotifyRow): void {
  session.service.captureClientProperties(row)
  forgetLastSong(session, row)
}

/** Servers tell only what a song has. What the one before had must not stay. The session has the row already. */
export function forgetLastSong(session: Session, row: NotifyRow): void {
  if (row.song_id === undefined && row.song_url === undefined) return
  const { model, service } = session
  const clientId = parseInteger(row.clid, 0)
  const { song_id, song_url } = model.clientProperties.get(clientId) ?? {}
  const songs = keptSongs(session)
  const before = songs.get(clientId)
  const song = JSON.stringify([song_id, song_url])
  songs.set(clientId, song)
  if (before === undefined || before === song) return
  const untold = TEXTS_OF_SONG.filter((key) => row[key] === undefined).map((key) => [key, ''])
  if (untold.length)
    service.captureClientProperties({ ...Object.fromEntries(untold), clid: String(clientId) })
}

function findDuradAroClientId(model: SessionModel, databaseId: number): number | undefined {
  return [...model.musicClientIds].find(
    (id) => parseInteger(model.clientProperties.get(id)?.client_database_id, 0) === databaseId,
  )
}
