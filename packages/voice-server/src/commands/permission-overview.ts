import { GRANT_PREFIX } from '@brondal/shared/permissions/headings.ts'
import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { permissionId, permissionName } from '../permission-ids.ts'
import type { Permission, Permissions } from '../records/permission.ts'
import type { Person } from '../records/person.ts'
import { mustBeAbleToSee } from '../world/administrators.ts'
import { personNumbered } from '../world/people.ts'
import { sentenceOn } from '../world/permission-sentences.ts'
import { channelGroupOf, groupsThatSay, may, permissionOf } from '../world/permissions.ts'
import { channelNamed } from '../world/values.ts'
import type { World } from '../world/world.ts'
import type { Commands } from './command.ts'

/** Where a value comes from, as clients know it. */
const Source = { serverGroup: 0, client: 1, channel: 2, channelGroup: 3, clientInChannel: 4 }

export const permissionOverview: Commands = {
  /** What holds for the asking client, where it is. */
  permget: ({ world, client, row, reply }) => {
    const permsid = row.permsid ?? permissionName(Number(row.permid))
    if (!permissionId(permsid)) throw new Refusal('invalidParameter', { extra: 'permsid' })
    reply({ permid: permissionId(permsid), permsid, permvalue: permissionOf(world, client, permsid) })
  },

  /** Everything that bears on somebody's rights in a channel. Clients mark what holds, by the rules of `permissionOf`. */
  permoverview: (ask) => {
    const { world, client, row, reply } = ask
    const person = personNumbered(world, row.cldbid)
    const isOwn = person === client.person && may(world, client, 'b_client_permissionoverview_own')
    if (!isOwn) mustBeAbleToSee(world, client, 'b_client_permissionoverview_view')
    const rows = [
      ...groupRows(world, person),
      ...rowsOf(person.permissions, Source.client, person.databaseId, 0),
    ]
    if (row.cid !== undefined && row.cid !== '0') {
      const channel = channelNamed(ask, row.cid)
      const groupId = channelGroupOf(world, person, channel)
      const group = world.channelGroups.get(groupId)?.permissions
      const here = person.channelPermissions.get(channel.id)
      rows.push(
        ...rowsOf(channel.permissions, Source.channel, channel.id, 0),
        ...rowsOf(group, Source.channelGroup, channel.id, groupId),
        ...rowsOf(here, Source.clientInChannel, channel.id, person.databaseId),
      )
    }
    // Clients have a name only for what the permission list tells.
    const named = rows.filter(({ p }) => sentenceOn(permissionName(Number(p)).replace(GRANT_PREFIX, '')))
    if (named.length === 0) throw new Refusal('emptyResult')
    reply(named, 'notifypermoverview')
  },
}

/** Clients take an unlimited value for the highest only where it comes last. */
function groupRows(world: World, person: Person): RowOut[] {
  const names = new Set(
    [...world.serverGroups.values()].flatMap(({ permissions }) => [...permissions.keys()]),
  )
  const rows = [...names].flatMap((name) =>
    groupsThatSay(world, person, name).map(({ id, permissions }) =>
      overviewRow(name, permissions.get(name)!, Source.serverGroup, id, 0),
    ),
  )
  return rows.sort((one, other) => Number(one.v === -1) - Number(other.v === -1))
}

function rowsOf(permissions: Permissions | undefined, source: number, id1: number, id2: number): RowOut[] {
  return [...(permissions ?? [])].map(([name, entry]) => overviewRow(name, entry, source, id1, id2))
}

function overviewRow(
  name: string,
  { value, negated, skip }: Permission,
  source: number,
  id1: number,
  id2: number,
): RowOut {
  return { t: source, id1, id2, p: permissionId(name), v: value, n: negated, s: skip }
}
