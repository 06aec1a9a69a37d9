import { Refusal } from '../errors.ts'
import { isForShow, valueWhenUnsaid } from '../permission-ids.ts'
import type { Group } from '../records/group.ts'
import type { Permission, Permissions } from '../records/permission.ts'
import type { Person } from '../records/person.ts'
import type { Channel, Client, World } from './world.ts'

/** Whoever has rights, also from afar: who is not on the server is nowhere but in the root. */
export type Holder = Pick<Client, 'person' | 'channel'>

export const UNLIMITED = -1
/** Whoever has it keeps their rights in every channel, whatever the channel says. */
export const SKIPS_CHANNELS = 'b_client_skip_channelgroup_permissions'

export function permissionsFrom(values: Record<string, number>): Permissions {
  return new Map(
    Object.entries(values).map(([name, value]) => [name, { value, negated: false, skip: false }]),
  )
}

/** The value that counts for somebody in a channel. Below "unlimited" there is nothing, save for numbers of icons. */
export function permissionOf(world: World, holder: Holder, name: string, channel = holder.channel): number {
  const value =
    meantValue(name, entryThatCounts(world, holder.person, name, channel)) ?? valueWhenUnsaid(name)
  return value < UNLIMITED && !isForShow(name) ? 0 : value
}

/** A negated yes is a no. */
export function meantValue(name: string, entry: Permission | undefined): number | undefined {
  return entry?.negated && name.startsWith('b_') ? 0 : entry?.value
}

/**
 * Somebody's own one in the channel. Else what their channel group says, else the channel itself, and where those are
 * silent or skipped, their own one everywhere, else that of their server groups.
 */
function entryThatCounts(
  world: World,
  person: Person,
  name: string,
  channel: Channel,
): Permission | undefined {
  const ownHere = person.channelPermissions.get(channel.id)?.get(name)
  if (ownHere) return ownHere
  const everywhere = valueEverywhere(world, person, name)
  const group = world.channelGroups.get(channelGroupOf(world, person, channel))
  const here = group?.permissions.get(name) ?? channel.permissions.get(name)
  const isSilent = !here || channel === world.root || everywhere?.skip || skipsChannels(world, person)
  return isSilent ? everywhere : here
}

function skipsChannels(world: World, person: Person): boolean {
  return (meantValue(SKIPS_CHANNELS, valueEverywhere(world, person, SKIPS_CHANNELS)) ?? 0) > 0
}

function valueEverywhere(world: World, person: Person, name: string): Permission | undefined {
  return person.permissions.get(name) ?? strongest(groupsThatSay(world, person, name), name)
}

/** The person's server groups that have a value for this. Where none has one, the default group speaks for them. */
export function groupsThatSay(world: World, { serverGroups }: Person, name: string): Group[] {
  const saying: Group[] = []
  for (const id of serverGroups) {
    const group = world.serverGroups.get(id)
    if (group?.permissions.has(name)) saying.push(group)
  }
  if (saying.length > 0) return saying
  const usual = world.serverGroups.get(Number(world.properties.virtualserver_default_server_group))
  return usual?.permissions.has(name) ? [usual] : []
}

/** Whether some of these values hold people back. */
export function negates(permissions: Permissions, names: Iterable<string> = permissions.keys()): boolean {
  return [...names].some((name) => permissions.get(name)?.negated)
}

/** The highest value, or the lowest of those that are negated: they are there to hold people back. */
function strongest(groups: Group[], name: string): Permission | undefined {
  const values = groups.map(({ permissions }) => permissions.get(name)!)
  const negated = values.filter((entry) => entry.negated)
  const height = ({ value }: Permission) => (value === UNLIMITED ? Number.POSITIVE_INFINITY : value)
  if (negated.length > 0)
    return negated.reduce((best, entry) => (height(entry) < height(best) ? entry : best))
  return values.reduce<Permission | undefined>(
    (best, entry) => (!best || height(entry) > height(best) || entry.value === UNLIMITED ? entry : best),
    undefined,
  )
}

export function serverGroupsOf(world: World, { serverGroups }: Person): number[] {
  return serverGroups.size > 0
    ? [...serverGroups]
    : [Number(world.properties.virtualserver_default_server_group)]
}

export function channelGroupOf(world: World, { channelGroups }: Person, channel: Channel): number {
  const own = channelGroups.get(channel.id)
  return own !== undefined && world.channelGroups.has(own)
    ? own
    : Number(world.properties.virtualserver_default_channel_group)
}

export function may(world: World, holder: Holder, name: string, channel?: Channel): boolean {
  return isMore(permissionOf(world, holder, name, channel), 0)
}

export function mustHave(world: World, holder: Holder, name: string, channel?: Channel): void {
  if (!may(world, holder, name, channel)) throw new Refusal('missingPermission', { permission: name })
}

export function reaches(
  world: World,
  holder: Holder,
  power: string,
  needed: number,
  channel?: Channel,
): boolean {
  return !isMore(needed, permissionOf(world, holder, power, channel))
}

/** A power must be at least as high as what its target asks for. */
export function mustReach(
  world: World,
  holder: Holder,
  power: string,
  needed: number,
  channel?: Channel,
): void {
  if (!reaches(world, holder, power, needed, channel))
    throw new Refusal('missingPermission', { permission: power })
}

/** Needs the power at all, and as much of it as the other side asks for. */
export function mustHavePower(
  world: World,
  holder: Holder,
  power: string,
  needed: number,
  channel?: Channel,
): void {
  mustReach(world, holder, power, needed === UNLIMITED ? needed : Math.max(1, needed), channel)
}

/** People are protected from each other. What is done to someone within a channel needs the power there. */
export function mustReachClient(
  world: World,
  client: Client,
  target: Holder,
  power: string,
  channel?: Channel,
): void {
  const protection = permissionOf(world, target, power.replace('i_client_', 'i_client_needed_'))
  mustHavePower(world, client, power, protection, channel)
}

/** Whether a client gets past what a channel asks for before someone may do this with it. */
export function passes(
  world: World,
  client: Client,
  act: 'view' | 'subscribe' | 'description_view' | 'join',
  channel: Channel,
): boolean {
  const needed = neededPower(channel, `i_channel_needed_${act}_power`)
  // Most channels ask for nothing, and there may be thousands.
  return (
    needed === 0 ||
    reaches(world, client, `i_channel_${act}_power`, needed, channel) ||
    may(world, client, `b_channel_ignore_${act}_power`, channel)
  )
}

/** What a channel or a group itself asks for. */
export function neededPower({ permissions }: Pick<Channel | Group, 'permissions'>, name: string): number {
  return permissions.get(name)?.value ?? 0
}

export function isMore(value: number, other: number): boolean {
  return other !== UNLIMITED && (value === UNLIMITED || value > other)
}
