import { Refusal } from '../errors.ts'
import { isOnlyAdministrator, mustLeaveAdministrator } from './administrators.ts'
import { GroupType } from './default-groups.ts'
import { CHANNEL_GROUP, type GroupKind, SERVER_GROUP } from './groups.ts'
import { changeRights, everywhere, mustHaveAll, mustReachPeople } from './no-way-up.ts'
import { channelGroupOf, type Holder, mustHavePower, neededPower, negates } from './permissions.ts'
import type { Channel, Client, Group, Person, World } from './world.ts'

/** Puts somebody into a server group on behalf of a client. Nothing is told yet. */
export function joinServerGroup(world: World, author: Client, person: Person, group: Group): void {
  mustHaveMembers(group)
  mustReachGroup(world, everywhere(world, author), SERVER_GROUP, group, addPower(author, person))
  mustHaveAll(world, everywhere(world, author), group.permissions)
  if (negates(group.permissions)) mustReachPeople(world, everywhere(world, author), [person])
  person.serverGroups.add(group.id)
}

export function leaveServerGroup(world: World, author: Client, person: Person, group: Group): void {
  mustLeaveAdministrator(world, person, group)
  // Nobody else could take her out of a group that holds her back.
  if (author.person === person && isOnlyAdministrator(world, person)) {
    person.serverGroups.delete(group.id)
    return
  }
  mustReachGroup(world, everywhere(world, author), SERVER_GROUP, group, removePower(author, person))
  takeOutOfServerGroup(world, everywhere(world, author), person, group)
}

/** Frees nobody from what holds them back, unless the author has as much as they have then. */
export function takeOutOfServerGroup(world: World, author: Holder, person: Person, group: Group): void {
  const groups = person.serverGroups
  changeRights(world, author, {
    people: [person],
    names: [...group.permissions.keys()],
    make: () => {
      person.serverGroups = new Set([...groups].filter((id) => id !== group.id))
    },
    undo: () => {
      person.serverGroups = groups
    },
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
  mustReachGroup(world, author, CHANNEL_GROUP, group, addPower(client, person))
  if (old && person.channelGroups.has(channel.id)) {
    mustReachGroup(world, author, CHANNEL_GROUP, old, removePower(client, person))
  }
  mustHaveAll(world, author, group.permissions)
  putIntoChannelGroup(world, author, person, group)
}

/** In the author's channel. What the old group has held back comes free only as far as the author has it. */
export function putIntoChannelGroup(world: World, author: Holder, person: Person, group: Group): void {
  const { channel } = author
  const old = world.channelGroups.get(channelGroupOf(world, person, channel))
  const groups = person.channelGroups
  changeRights(world, author, {
    people: [person],
    names: [...(old?.permissions.keys() ?? [])].filter((name) => !group.permissions.has(name)),
    make: () => {
      person.channelGroups = new Map([...groups, [channel.id, group.id]])
    },
    undo: () => {
      person.channelGroups = groups
    },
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
