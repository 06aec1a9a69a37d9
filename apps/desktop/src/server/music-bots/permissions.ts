/*
 * Reads and changes the permission values of playlists, both those that hold for everybody and
 * those given to one client. Functions that take a bot id first turn it into a playlist id and
 * then go through the same playlist functions. Reading collects notification rows and reduces them
 * to a record of numbers by permission name. Writing sends a single command, whose name depends on
 * whether a client is given and whether the value is null.
 */
import type {
  BotPermissions,
  BotPermissionsRequest,
  PlaylistPermissionRequest,
  PlaylistPermissions,
  PlaylistPermissionValueRequest,
} from '@brondal/shared/music-bots/records.ts'
import type { CommandValues } from '../../protocol/command.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { resolveClientDatabaseId } from '../permissions/members.ts'
import { requirePlaylistOf } from './bot-info.ts'

/** What a playlist asks of everybody, and what it gives to one person. */
export async function getPlaylistPermissions(
  session: Session,
  { playlistId, clientDatabaseId }: PlaylistPermissionRequest,
): Promise<PlaylistPermissions> {
  const playlist = { playlist_id: playlistId }
  const general = await listPowers(session, 'playlistpermlist', playlist)
  // Without a client, or with id 0, the answer has no `client` and the second command is not sent.
  if (!clientDatabaseId) return { general }
  const person = { ...playlist, cldbid: clientDatabaseId }
  return { general, client: await listPowers(session, 'playlistclientpermlist', person) }
}

async function listPowers(
  { service }: Session,
  command: string,
  ids: CommandValues,
): Promise<Record<string, number>> {
  // The awaited notification is the command's name after `notify`: playlistpermlist waits for
  // notifyplaylistpermlist.
  const options = { notifications: [`notify${command}`], switches: ['permsid'] }
  return parsePlaylistPermissionRows(await service.execCommandCollectingNotifies(command, ids, options))
}

function parsePlaylistPermissionRows(rows: NotifyRow[]): Record<string, number> {
  const powers = rows.map((row): [string, number] => [
    row.permsid || row.permname || '',
    parseInteger(row.permvalue ?? row.value, 0),
  ])
  // Rows that name no permission carry '' and drop out here. If a name comes twice, the later row
  // wins.
  return Object.fromEntries(powers.filter(([name]) => name))
}

export async function setPlaylistPermission(
  { service }: Session,
  { playlistId, clientDatabaseId, permission, value }: PlaylistPermissionValueRequest,
): Promise<void> {
  // Two choices give four commands: client 7 with null makes playlistclientdelperm, no client with
  // 75 makes playlistaddperm. A value past 2147483647 wraps, so 4294967295 goes out as -1.
  const family = clientDatabaseId ? 'playlistclient' : 'playlist'
  await service.requireConnectedClient().execCommand(family + (value === null ? 'delperm' : 'addperm'), {
    playlist_id: playlistId,
    cldbid: clientDatabaseId || undefined,
    permsid: permission,
    // Servers keep 32 bits.
    ...(value !== null && { permvalue: value | 0, permskip: 0, permnegated: 0 }),
  })
}

/** The people to whom the playlist gives something of their own, by their database ids. */
export async function listPlaylistPermissionClients(
  { service }: Session,
  playlistId: number,
): Promise<number[]> {
  const values = { playlist_id: playlistId }
  const options = { notifications: ['notifyplaylistclientlist'] }
  const rows = await service.execCommandCollectingNotifies('playlistclientlist', values, options)
  // A row without an id counts as 0 and falls out. The Set then leaves one of each id.
  const ids = rows.map(({ cldbid }) => parseInteger(cldbid, 0)).filter((id) => id > 0)
  return [...new Set(ids)]
}

/** The same for the playlist of a bot. `client` is somebody's database id or unique id. */
export async function getBotPermissions(
  session: Session,
  { botId, client = '' }: BotPermissionsRequest,
): Promise<BotPermissions> {
  const playlistId = requirePlaylistOf(session, botId)
  const clientDatabaseId = await resolveBotPermissionClientId(session, client.trim())
  const powers = await getPlaylistPermissions(session, { playlistId, clientDatabaseId })
  return { botId, general: powers.general, clientDatabaseId, clientPermissions: powers.client }
}

async function resolveBotPermissionClientId(session: Session, client: string): Promise<number | undefined> {
  if (!client) return undefined
  // Digits alone are taken as a database id without a lookup, so "42" becomes 42.
  if (/^\d+$/.test(client)) return Number(client)
  return (await resolveClientDatabaseId(session, { uniqueId: client })).clientDatabaseId
}

export async function listBotPermissionClients(session: Session, botId: string): Promise<number[]> {
  const ids = await listPlaylistPermissionClients(session, requirePlaylistOf(session, botId))
  // Without the comparison, sort would go by text and put 10 before 9.
  return ids.sort((a, b) => a - b)
}
