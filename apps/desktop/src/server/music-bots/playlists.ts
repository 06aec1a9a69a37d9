/*
 * Lists, creates, deletes, edits and describes playlists on the server. Reading and creating
 * collect the notifications that a command brings and take the result from their rows, while
 * editing and deleting only wait for the command to end. Creating and deleting also push an event
 * for the user, and only after they have succeeded.
 */
import type { PlaylistEditRequest, PlaylistEntry } from '@brondal/shared/music-bots/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { CHANGE_TIMEOUT_MS, type CommandValues } from '../../protocol/command.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/**
 * Time limit for the two reads, the list and the info. Creating uses CHANGE_TIMEOUT_MS instead.
 */
const ANSWER_MS = 12_000

/** Every playlist of the server, also those of its bots. */
export async function listPlaylists({ service }: Session): Promise<PlaylistEntry[]> {
  const options = { notifications: ['notifyplaylistlist'], timeoutMs: ANSWER_MS }
  const rows = await service.execCommandCollectingNotifies('playlistlist', {}, options)
  // A row without a playlist id reads as 0 and is left out, so every entry has an id that other
  // commands can use.
  return rows.map(readPlaylist).filter(({ id }) => id > 0)
}

function readPlaylist(row: NotifyRow): PlaylistEntry {
  // Absent numbers become 0, so an entry cannot show whether the server sent 0 or nothing.
  const number = (key: string) => parseInteger(row[key], 0)
  return {
    id: number('playlist_id'),
    title: row.playlist_title ?? '',
    type: number('playlist_type'),
    ownerDatabaseId: number('playlist_owner_dbid'),
    ownerName: row.playlist_owner_name ?? '',
    botDatabaseId: number('playlist_bot_id'),
    neededPowerModify: number('needed_power_modify'),
    neededPowerPermissionModify: number('needed_power_permission_modify'),
    neededPowerDelete: number('needed_power_delete'),
    neededPowerSongAdd: number('needed_power_song_add'),
    neededPowerSongMove: number('needed_power_song_move'),
    neededPowerSongRemove: number('needed_power_song_remove'),
  }
}

/** Answers the id of the new playlist. */
export async function createPlaylist({ service }: Session): Promise<number> {
  const options = { notifications: ['notifyplaylistcreated'], timeoutMs: CHANGE_TIMEOUT_MS }
  const [row] = await service.execCommandCollectingNotifies('playlistcreate', {}, options)
  const playlistId = parseInteger(row?.playlist_id, 0)
  // The command may end well and still bring no row or no id. That counts as a failure, and no
  // event is pushed.
  if (playlistId <= 0) throw new Failure('musicBots.noPlaylistId')
  service.pushEvent(t('musicBots.playlistCreated'), 'info')
  return playlistId
}

export async function deletePlaylist({ service }: Session, playlistId: number): Promise<void> {
  await service.requireConnectedClient().execCommand('playlistdelete', { playlist_id: playlistId })
  service.pushEvent(t('musicBots.playlistDeleted'), 'info')
}

export const editPlaylist = (
  session: Session,
  { playlistId, title, description }: PlaylistEditRequest,
): Promise<void> =>
  changePlaylist(session, playlistId, { playlist_title: title, playlist_description: description })

/**
 * Also used by the bot settings, which pass other properties. `values` is spread last, so it must
 * not hold a playlist_id of its own.
 */
export async function changePlaylist(
  { service }: Session,
  playlistId: number,
  values: CommandValues,
): Promise<void> {
  await service.requireConnectedClient().execCommand('playlistedit', { playlist_id: playlistId, ...values })
}

/** What the server tells of a playlist, by its own names. */
export async function getPlaylistInfo({ service }: Session, playlistId: number): Promise<NotifyRow> {
  // A row that names no playlist is accepted as the answer. If no row fits, the result is an empty
  // object, which getBotSettings reads as zeros and switched-off flags.
  const options = { notifications: ['notifyplaylistinfo'], timeoutMs: ANSWER_MS }
  const rows = await service.execCommandCollectingNotifies(
    'playlistinfo',
    { playlist_id: playlistId },
    options,
  )
  // Another playlist may have changed meanwhile.
  return rows.find(({ playlist_id: id }) => id === undefined || Number(id) === playlistId) ?? {}
}
