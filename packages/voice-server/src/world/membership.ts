import { Refusal } from '../errors.ts'
import { binds } from '../permission-ids.ts'
import type { Group } from '../records/group.ts'
import type { Person } from '../records/person.ts'
import { mustLeaveAdministrator } from './administrators.ts'
import { GroupType } from './default-groups.ts'
import { CHANNEL_GROUP, type GroupKind, SERVER_GROUP } from './groups.ts'
import { changeRights, everywhere, mustHaveAll, mustReachPeople } from './no-way-up.ts'
import { isAdministrator } from './people.ts'
import {
  channelGroupOf,
  type Holder,
  mustHavePower,
  neededPower,
  negates,
  SKIPS_CHANNELS,
} from './permissions.ts'
import type { Channel, Client, World } from './world.ts'

/** Puts somebody into a server group on behalf of a client. Nothing is told yet. */
export function joinServerGroup(world: World, client: Client, person: Person, group: Group): void {
  const author = everywhere(world, client)
  mustHaveMembers(group)
  mustReachGroup(world, author, SERVER_GROUP, group, addPower(client, person))
  mustHaveAll(world, author, group.permissions)
  if (negates(group.permissions)) mustReachPeople(world, author, [person])
  setServerGroups(world, author, person, group.permissions.keys(), withGroup(person, group))
}

/** The same where the group's rights have been given before. What is left to ask is whom it would bind or let loose. */
export function putIntoServerGroup(world: World, author: Holder, person: Person, group: Group): void {
  if (negates(group.permissions)) mustReachPeople(world, author, [person])
  const loosening = [...group.permissions].filter(
    ([name, { value }]) => binds(name) || (name === SKIPS_CHANNELS && value <= 0),
  )
  const names = loosening.map(([name]) => name)
  setServerGroups(world, author, person, names, withGroup(person, group))
}

const withGroup = ({ serverGroups }: Person, { id }: Group) => serverGroups.union(new Set([id]))

export function leaveServerGroup(world: World, client: Client, person: Person, group: Group): void {
  mustReachMember(world, client, person, group)
  takeOutOfServerGroup(world, everywhere(world, client), person, group)
}

/** Before somebody leaves a group, or the server's memory, on behalf of a client. */
export function mustReachMember(world: World, client: Client, person: Person, group: Group): void {
  mustLeaveAdministrator(world, person, group)
  // The group may be what holds them back.
  if (isAdministrator(client.person)) return
  mustReachGroup(world, everywhere(world, client), SERVER_GROUP, group, removePower(client, person))
}

export function takeOutOfServerGroup(world: World, author: Holder, person: Person, group: Group): void {
  const changed = person.serverGroups.difference(new Set([group.id]))
  setServerGroups(world, author, person, group.permissions.keys(), changed)
}

function setServerGroups(
  world: World,
  author: Holder,
  person: Person,
  names: Iterable<string>,
  changed: Set<number>,
): void {
  const { serverGroups } = person
  changeRights(world, author, {
    names,
    people: [person],
    make: () => void Object.assign(person, { serverGroups: changed }),
    undo: () => void Object.assign(person, { serverGroups }),
  })
}

/** Everybody has one channel group in each channel. */
export function setChannelGroup(
  world: World,
  client: Client,
  person: Person,
  channel: Channel,
  group: Group,
): void {
  mustHaveMembers(group)
  const old = world.channelGroups.get(channelGroupOf(world, person, channel))
  if (old === group) return
  const author: Holder = { person: client.person, channel }
  const isUsual = String(group.id) === world.properties.virtualserver_default_channel_group
  // The old one may be what holds them back.
  if (!isUsual || !isAdministrator(client.person)) {
    mustReachGroup(world, author, CHANNEL_GROUP, group, addPower(client, person))
    if (old && person.channelGroups.has(channel.id))
      mustReachGroup(world, author, CHANNEL_GROUP, old, removePower(client, person))
  }
  mustHaveAll(world, author, group.permissions)
  putIntoChannelGroup(world, author, person, group)
}

/** In the author's channel. */
export function putIntoChannelGroup(world: World, author: Holder, person: Person, group: Group): void {
  const { channel } = author
  const old = world.channelGroups.get(channelGroupOf(world, person, channel))
  const { channelGroups } = person
  const changed = new Map([...channelGroups, [channel.id, group.id]])
  changeRights(world, author, {
    names: new Set([...(old?.permissions.keys() ?? []), ...group.permissions.keys()]),
    people: [person],
    make: () => void Object.assign(person, { channelGroups: changed }),
    undo: () => void Object.assign(person, { channelGroups }),
  })
}

const addPower = (author: Client, person: Person) =>
  author.person === person ? 'self_add_power' : 'member_add_power'
const removePower = (author: Client, person: Person) =>
  author.person === person ? 'self_remove_power' : 'member_remove_power'

/** Templates only serve to make other groups, and query groups belong to tools. */
function mustHaveMembers({ type }: Group): void {
  if (type !== GroupType.normal) throw new Refusal('invalidParameter', { extra: 'type' })
}

/** A group says itself what others need before they may change it or who is in it. */
export function mustReachGroup(
  world: World,
  author: Holder,
  { power }: GroupKind,
  group: Group,
  act: string,
): void {
  const needed = neededPower(group, `${power}_needed_${act.replace('self_', 'member_')}`)
  mustHavePower(world, author, `${power}_${act}`, needed)
}
