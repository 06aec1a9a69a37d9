import type { Row, RowOut } from '@brondal/voice-link/command-text.ts'
import { grantOf } from '../permission-ids.ts'
import type { Group } from '../records/group.ts'
import type { Permissions } from '../records/permission.ts'
import type { Person } from '../records/person.ts'
import { CHANNEL_GROUP, type GroupKind, groupNamed, membersOf, SERVER_GROUP } from './groups.ts'
import { everywhere } from './no-way-up.ts'
import { personNumbered } from './people.ts'
import { channelGroupOf, type Holder, neededPower, permissionOf } from './permissions.ts'
import { channelNamed } from './values.ts'
import type { Client, World } from './world.ts'

/** Whose permissions are meant: a group's, a channel's, or those of a person, everywhere or in one channel. */
export type Subject = {
  /** As the first row of its list names it. */
  ids: RowOut
  /** As the log names it. */
  label: Record<string, string>
  permissions: Permissions
  replace(permissions: Permissions): void
  /** The right to see them. */
  viewRight: string
  /** What one needs to change anything here. */
  power: string
  needed: number
  /** Where one needs it. */
  author: Holder
  /** What one needs to change this very permission. */
  grant(name: string): number
  /** Whose groups these are, or the one person. */
  people(): Person[]
  /** Whether a client's rights depend on them where it is now. */
  concerns(client: Client): boolean
}
type Asking = { world: World; client: Client; row: Row }

export function serverGroupSubject({ world, client, row }: Asking): Subject {
  const group = groupNamed(world, SERVER_GROUP, row.sgid)
  const usual = Number(world.properties.virtualserver_default_server_group)
  return {
    ...subjectOfGroup(world, client, SERVER_GROUP, group),
    people: () => membersOf(world, group),
    concerns: ({ person }) => person.serverGroups.has(group.id) || group.id === usual,
  }
}

export function channelGroupSubject({ world, client, row }: Asking): Subject {
  const group = groupNamed(world, CHANNEL_GROUP, row.cgid)
  return {
    ...subjectOfGroup(world, client, CHANNEL_GROUP, group),
    people: () => [],
    concerns: ({ person, channel }) => channelGroupOf(world, person, channel) === group.id,
  }
}

export function channelSubject(asking: Asking): Subject {
  const channel = channelNamed(asking, asking.row.cid)
  return {
    ids: { cid: channel.id },
    label: { channel: channel.properties.channel_name! },
    permissions: channel.permissions,
    replace(permissions) {
      channel.permissions = permissions
    },
    viewRight: 'b_virtualserver_channel_permission_list',
    power: 'i_channel_permission_modify_power',
    needed: neededPower(channel, 'i_channel_needed_permission_modify_power'),
    author: { person: asking.client.person, channel },
    grant: (name) => neededPower(channel, grantOf(name)),
    people: () => [],
    concerns: (client) => client.channel === channel,
  }
}

export function personSubject({ world, client, row }: Asking): Subject {
  const person = personNumbered(world, row.cldbid)
  return {
    ...subjectOfPerson(world, everywhere(world, client), everywhere(world, { person })),
    ids: { cldbid: person.databaseId },
    permissions: person.permissions,
    replace(permissions) {
      person.permissions = permissions
    },
    viewRight: 'b_virtualserver_client_permission_list',
  }
}

export function personInChannelSubject(asking: Asking): Subject {
  const { world, client, row } = asking
  const channel = channelNamed(asking, row.cid)
  const person = personNumbered(world, row.cldbid)
  return {
    ...subjectOfPerson(world, { person: client.person, channel }, { person, channel }),
    ids: { cid: channel.id, cldbid: person.databaseId },
    permissions: person.channelPermissions.get(channel.id) ?? new Map(),
    replace(permissions) {
      if (permissions.size > 0) person.channelPermissions.set(channel.id, permissions)
      else person.channelPermissions.delete(channel.id)
    },
    viewRight: 'b_virtualserver_channelclient_permission_list',
  }
}

function subjectOfGroup(
  world: World,
  client: Client,
  kind: GroupKind,
  group: Group,
): Omit<Subject, 'people' | 'concerns'> {
  return {
    ids: { [kind.id]: group.id },
    label: { group: group.name },
    permissions: group.permissions,
    replace(permissions) {
      group.permissions = permissions
    },
    viewRight: `b_virtualserver_${kind.right}_permission_list`,
    power: `${kind.power}_modify_power`,
    needed: neededPower(group, `${kind.power}_needed_modify_power`),
    author: everywhere(world, client),
    grant: (name) => neededPower(group, grantOf(name)),
  }
}

function subjectOfPerson(
  world: World,
  author: Holder,
  holder: Holder,
): Omit<Subject, 'ids' | 'permissions' | 'replace' | 'viewRight'> {
  return {
    label: { client: holder.person.nickname },
    power: 'i_client_permission_modify_power',
    needed: permissionOf(world, holder, 'i_client_needed_permission_modify_power'),
    author,
    grant: (name) => permissionOf(world, holder, grantOf(name)),
    people: () => [holder.person],
    concerns: ({ person }) => person === holder.person,
  }
}
