import { Refusal } from '../errors.ts'
import { changePower, mayWith } from '../music/powers.ts'
import { permissionId } from '../permission-ids.ts'
import type { Person } from '../records/person.ts'
import type { Playlist } from '../records/playlist.ts'
import { mustBeAbleToSee } from '../world/administrators.ts'
import { logEvent } from '../world/log.ts'
import { personNumbered } from '../world/people.ts'
import { wholeNumber } from '../world/values.ts'
import type { Ask, Commands } from './command.ts'
import { playlistNamed } from './playlists.ts'

/** What playlists and their bots ask of everybody, and what they give to single people. */
export const playlistPowers: Commands = {
  playlistpermlist: (ask) => list(ask, readablePlaylist(ask).needed, 'notifyplaylistpermlist'),
  playlistaddperm: (ask) => change(ask, readValue(ask)),
  playlistdelperm: (ask) => change(ask, null),

  playlistclientpermlist: (ask) => {
    const given = readablePlaylist(ask).given.get(wholeNumber(ask.row.cldbid))
    list(ask, given ?? new Map(), 'notifyplaylistclientpermlist')
  },
  playlistclientaddperm: (ask) => change(ask, readValue(ask), personNumbered(ask.world, ask.row.cldbid)),
  playlistclientdelperm: (ask) => change(ask, null, personNumbered(ask.world, ask.row.cldbid)),

  playlistclientlist: (ask) => {
    const { id, given } = readablePlaylist(ask)
    if (given.size === 0) throw new Refusal('emptyResult')
    const rows = [...given.keys()].map((cldbid) => ({ playlist_id: id, cldbid }))
    ask.reply(rows, 'notifyplaylistclientlist')
  },
}

function readablePlaylist(ask: Ask): Playlist {
  const { world, client } = ask
  const playlist = playlistNamed(ask)
  const mayChange = mayWith(world, client, playlist, 'i_playlist_permission_modify_power')
  if (!mayChange) mustBeAbleToSee(world, client, 'b_virtualserver_playlist_permission_list')
  return playlist
}

function list({ reply, row }: Ask, powers: Map<string, number>, notification: string): void {
  if (powers.size === 0) throw new Refusal('emptyResult')
  const ids = { playlist_id: row.playlist_id!, ...(row.cldbid && { cldbid: row.cldbid }) }
  const rows = [...powers].map(([name, value]) => ({
    ...ids,
    permid: permissionId(name),
    permsid: name,
    permvalue: value,
  }))
  reply(rows, notification)
}

const readValue = ({ row }: Ask) => wholeNumber(row.permvalue, -(2 ** 31), 2 ** 31 - 1)

/** `null` takes the value away. */
function change(ask: Ask, value: number | null, person?: Person): void {
  const { world, client, row } = ask
  const playlist = playlistNamed(ask)
  const permission = row.permsid ?? ''
  changePower(world, client, playlist, { permission, value, person })
  logEvent(ask, 'permissions', value === null ? 'permission removed' : 'permission set', {
    playlist: playlist.title,
    ...(person && { client: person.nickname }),
    permission,
    ...(value !== null && { value }),
  })
}
