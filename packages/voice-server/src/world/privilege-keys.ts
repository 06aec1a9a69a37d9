import { randomBytes } from 'node:crypto'
import { record } from '@brondal/serving/records/record.ts'
import { Refusal } from '../errors.ts'
import type { Person } from '../records/person.ts'
import { KeyAct, type PrivilegeKey } from '../records/privilege-key.ts'
import { mustLeaveAdministrator } from './administrators.ts'
import { ServerGroup } from './default-groups.ts'
import { type GroupKind, SERVER_GROUP } from './groups.ts'
import { putIntoChannelGroup, putIntoServerGroup, takeOutOfServerGroup } from './membership.ts'
import { invokedBy, tell } from './notify.ts'
import { findPerson, isAdministrator } from './people.ts'
import { permissionsFrom } from './permissions.ts'
import { presencesOf, refreshPerson } from './standing.ts'
import type { Client, World } from './world.ts'

const MOST_KEYS = 200
/** What a key for a channel gives there. */
export const OPEN_DOOR = permissionsFrom({
  b_channel_ignore_join_power: 1,
  b_channel_join_ignore_password: 1,
})

export function addPrivilegeKey(world: World, key: Omit<PrivilegeKey, 'createdAt'>): string {
  if (world.privilegeKeys.size >= MOST_KEYS && !key.isOwners)
    throw new Refusal('invalidParameter', { extra: MOST_KEYS })
  const token = randomBytes(20).toString('base64')
  world.privilegeKeys.set(token, record({ ...key, createdAt: Date.now() }))
  return token
}

/** The newest key that makes an administrator, if there is one. */
export function administratorKey(world: World): string | undefined {
  const isFor = ({ gives }: PrivilegeKey) =>
    gives.type === KeyAct.joinGroup && gives.id1 === ServerGroup.admin
  return [...world.privilegeKeys].findLast(([, key]) => isFor(key))?.[0]
}

/** Everybody can use a key once, and gets all that it gives, whatever has become of its maker since. */
export function usePrivilegeKey(world: World, client: Client, token: string): PrivilegeKey {
  const key = world.privilegeKeys.get(token)
  if (!key) throw new Refusal('wrongPrivilegeKey')
  mustReachUser(world, client.person, key)
  world.privilegeKeys.delete(token)
  for (const action of [key.gives, ...key.actions]) act(world, client.person, action)
  refreshPerson(world, client.person)
  // Whoever is still asked for such a key need not answer any more.
  if (isAdministrator(client.person))
    tell(world.clients.values(), 'notifyserverupdated', { virtualserver_ask_for_privilegekey: 0 })
  return key
}

/**
 * A key binds and frees nobody whom its maker could not bind or free by hand. That depends on who uses it, so it is
 * tried on a copy before anything happens.
 */
function mustReachUser(world: World, user: Person, { gives, actions, makerUid }: PrivilegeKey): void {
  const maker = makerUid === undefined ? undefined : findPerson(world, makerUid)
  const copy = { ...user, serverGroups: new Set(user.serverGroups) }
  for (const { type, id1, id2 } of [gives, ...actions]) {
    if (type === KeyAct.joinGroup) {
      const group = world.serverGroups.get(id1)
      if (maker && group) putIntoServerGroup(world, { person: maker, channel: world.root }, copy, group)
      else copy.serverGroups.add(id1)
    } else if (type === KeyAct.leaveGroup && copy.serverGroups.has(id1)) {
      const group = world.serverGroups.get(id1)!
      mustLeaveAdministrator(world, copy, group)
      if (maker) takeOutOfServerGroup(world, { person: maker, channel: world.root }, copy, group)
    } else if (type === KeyAct.setChannelGroup && maker) {
      const [group, channel] = [world.channelGroups.get(id1), world.channels.get(id2)]
      if (group && channel) putIntoChannelGroup(world, { person: maker, channel }, copy, group)
    }
  }
}

function act(world: World, person: Person, { type, id1, id2 }: PrivilegeKey['gives']): void {
  const tellPerson = (notification: string, row: Record<string, number>) => {
    for (const present of presencesOf(world, person)) {
      tell([present], notification, { clid: present.id, ...row, ...invokedBy(null) })
    }
  }
  // Groups and channels may have gone since.
  if (type === KeyAct.joinGroup && world.serverGroups.has(id1)) {
    person.serverGroups.add(id1)
    tellPerson('notifyservergroupclientadded', { sgid: id1 })
  } else if (type === KeyAct.leaveGroup && person.serverGroups.delete(id1)) {
    tellPerson('notifyservergroupclientdeleted', { sgid: id1 })
  } else if (type === KeyAct.setChannelGroup && world.channelGroups.has(id1) && world.channels.has(id2)) {
    person.channelGroups.set(id2, id1)
    tellPerson('notifyclientchannelgroupchanged', { cid: id2, cgid: id1 })
  } else if (type === KeyAct.joinChannel && world.channels.has(id1)) {
    const before = person.channelPermissions.get(id1) ?? []
    person.channelPermissions.set(id1, new Map([...before, ...OPEN_DOOR]))
  }
}

/** Keys for a group that has gone would give nothing. */
export function forgetKeysOf(world: World, kind: GroupKind, groupId: number): void {
  const type = kind === SERVER_GROUP ? KeyAct.joinGroup : KeyAct.setChannelGroup
  for (const [token, { gives }] of world.privilegeKeys) {
    if (gives.type === type && gives.id1 === groupId) world.privilegeKeys.delete(token)
  }
}
