/*
 * Gives the powers of a bot and those of a playlist one common shape, so that a single view can
 * show and change either. Each of the two factories binds `ask` and an id, and turns the server's
 * answers into general values plus, if somebody was asked for, the values of that person. The rows
 * pair the permission people need with the one they are given.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { AskTab } from '../../bridge/brondal.ts'

/**
 * By permission name. A name that is missing has no value, which differs from a value of 0.
 */
type Values = Record<string, number>

/** What a playlist asks of everybody, and what one person has been given for it. */
export type ShownPowers = { general: Values; person?: { id: number; values: Values } }
/**
 * A `value` of null removes it. Without `clientDatabaseId` the change is about the general values,
 * otherwise about those of that person.
 */
export type PowerChange = { permission: string; value: number | null; clientDatabaseId?: number }

export type Powers = {
  rows: readonly PowerRow[]
  /** `person` is somebody's unique id or database id. */
  read(person: string): Promise<ShownPowers>
  change(change: PowerChange): Promise<void>
  /** Those who have been given something, by their database ids. */
  listPeople(): Promise<number[]>
}

/** A heading without powers, or what people need, and what they are given. */
export type PowerRow = { title: TextKey; needed?: string; given?: string; isHeading?: boolean }

const power = (title: TextKey, name: string): PowerRow => {
  // `i_playlist_song_add_power` splits into `i_playlist_song` and `add_power`, which makes
  // `i_playlist_song_needed_add_power`. The song family has to stand before `i_playlist`, which
  // would match as well and make `i_playlist_needed_song_add_power`. A name outside these three
  // families gives null and throws as the module loads.
  const [, family, action] = /^(i_client_music|i_playlist_song|i_playlist)_(.+)$/.exec(name)!
  return { title, needed: `${family}_needed_${action}`, given: name }
}

/**
 * The order is the one on screen. The view uses the titles as keys, so each may occur once.
 */
const PERMISSION_ROWS: readonly PowerRow[] = [
  { title: 'duradAro.perm.botPermissions', isHeading: true },
  power('duradAro.perm.renameBot', 'i_client_music_rename_power'),
  power('duradAro.perm.modifyBotPerms', 'i_client_music_modify_power'),
  power('duradAro.perm.deleteBot', 'i_client_music_delete_power'),
  { title: 'duradAro.perm.playlistPermissions', isHeading: true },
  power('duradAro.perm.viewSongs', 'i_playlist_view_power'),
  power('duradAro.perm.editPlaylistSettings', 'i_playlist_modify_power'),
  { title: 'duradAro.perm.viewPlaylistPerms' },
  power('duradAro.perm.editPlaylistPerms', 'i_playlist_permission_modify_power'),
  power('duradAro.perm.addSong', 'i_playlist_song_add_power'),
  power('duradAro.perm.moveSong', 'i_playlist_song_move_power'),
  power('duradAro.perm.removeSong', 'i_playlist_song_remove_power'),
]

export const powersOfBot = (ask: AskTab, botId: string): Powers => ({
  rows: PERMISSION_ROWS,
  async read(client) {
    const {
      general,
      clientDatabaseId: id,
      clientPermissions,
    } = await ask('musicBots.getPermissions', {
      botId,
      client,
    })
    // Somebody who was found but has been given nothing still gets a column, with empty fields.
    // Without an id in the answer, nobody is shown.
    return { general, person: id ? { id, values: clientPermissions ?? {} } : undefined }
  },
  change: (change) => ask('musicBots.setPermission', { botId, ...change }),
  listPeople: () => ask('musicBots.listPermissionClients', botId),
})

/**
 * The prefix test also drops the headings and the row without powers, as these have no `given`.
 */
export const powersOfPlaylist = (ask: AskTab, playlistId: number): Powers => ({
  rows: PERMISSION_ROWS.filter(({ given }) => given?.startsWith('i_playlist_')),
  async read(client) {
    // The playlist's request takes a database id, unlike the bot's, so a unique id is resolved
    // first. An empty text asks for the general values alone.
    const id = client ? await databaseIdOf(ask, client) : undefined
    const powers = await ask('musicBots.getPlaylistPermissions', { playlistId, clientDatabaseId: id })
    return { general: powers.general, person: id ? { id, values: powers.client ?? {} } : undefined }
  },
  change: (change) => ask('musicBots.setPlaylistPermission', { playlistId, ...change }),
  listPeople: () => ask('musicBots.listPlaylistPermissionClients', { playlistId }),
})

async function databaseIdOf(ask: AskTab, client: string): Promise<number> {
  // '12' becomes 12 without a request. Any other text is taken as a unique id, and if the server
  // can't resolve it, the whole read fails.
  if (/^\d+$/.test(client)) return Number(client)
  return (await ask('permissions.resolveClientDatabaseId', { uniqueId: client })).clientDatabaseId
}
