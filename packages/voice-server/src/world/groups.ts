import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import type { Group } from '../records/group.ts'
import type { CountedKind } from '../records/lasting.ts'
import type { Person } from '../records/person.ts'
import { tell } from './notify.ts'
import type { Client, World } from './world.ts'

/** What the two kinds of groups are called. */
export type GroupKind = {
  groups: 'serverGroups' | 'channelGroups'
  counted: CountedKind
  id: 'sgid' | 'cgid'
  /** As rights name it. */
  right: 'servergroup' | 'channelgroup'
  power: 'i_server_group' | 'i_channel_group'
}

export const SERVER_GROUP: GroupKind = {
  groups: 'serverGroups',
  counted: 'serverGroup',
  id: 'sgid',
  right: 'servergroup',
  power: 'i_server_group',
}
export const CHANNEL_GROUP: GroupKind = {
  groups: 'channelGroups',
  counted: 'channelGroup',
  id: 'cgid',
  right: 'channelgroup',
  power: 'i_channel_group',
}

export function groupNamed(world: World, kind: GroupKind, id: string | undefined): Group {
  const group = world[kind.groups].get(Number(id))
  if (!group) throw new Refusal('noSuchGroup')
  return group
}

export function membersOf({ people }: World, { id }: Group): Person[] {
  return [...people.values()].filter(({ serverGroups }) => serverGroups.has(id))
}

/** Groups as clients list them. What the tree shows of a group is set by its permissions. */
export function groupRows(world: World, { groups, id: idKey }: GroupKind): RowOut[] {
  return [...world[groups].values()].map(({ id, name, type, permissions }) => {
    const value = (permission: string) => permissions.get(permission)?.value ?? 0
    return {
      [idKey]: id,
      name,
      type,
      iconid: value('i_icon_id') >>> 0,
      savedb: 1,
      sortid: value('i_group_sort_id'),
      namemode: value('i_group_show_name_in_tree'),
    }
  })
}

export function showsInTree(permission: string): boolean {
  return /^i_(icon_id|group_sort_id|group_show_name_in_tree)$/.test(permission)
}

/** Everybody's tree shows names and icons of groups. */
export function tellGroups(
  world: World,
  kind: GroupKind,
  listeners: Iterable<Client> = world.clients.values(),
): void {
  tell(listeners, `notify${kind.right}list`, groupRows(world, kind))
}
