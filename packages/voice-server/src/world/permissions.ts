import { Refusal } from '../errors.ts'
import type { Channel, Client, World } from './world.ts'

export type Permissions = Map<string, { value: number; negated: boolean; skip: boolean }>

const UNLIMITED = -1

export function permissionsFrom(values: Record<string, number>): Permissions {
  return new Map(
    Object.entries(values).map(([name, value]) => [name, { value, negated: false, skip: false }]),
  )
}

/**
 * The value that counts for a client: what its server groups give at most, replaced by its own, by the channel's
 * and by its channel group's, unless one of the first two says to skip the channel.
 */
export function permissionOf(world: World, client: Client, name: string, channel = client.channel): number {
  const groups = serverGroupsOf(world, client)
    .map((id) => world.serverGroups.get(id)?.permissions.get(name))
    .filter((entry) => entry !== undefined)
  const strongest = groups.reduce<(typeof groups)[number] | undefined>((best, entry) => {
    if (!best || (entry.negated && !best.negated)) return entry
    if (best.negated && !entry.negated) return best
    const stronger = best.negated ? entry.value < best.value : isMore(entry.value, best.value)
    return stronger ? entry : best
  }, undefined)
  const own = client.person.permissions.get(name)
  const first = own ?? strongest
  if (first?.skip || strongest?.skip) return first?.value ?? 0
  const channelGroup = world.channelGroups.get(channelGroupOf(world, client, channel))
  return (channelGroup?.permissions.get(name) ?? channel.permissions.get(name) ?? first)?.value ?? 0
}

export function serverGroupsOf(world: World, client: Client): number[] {
  const { serverGroups } = client.person
  return serverGroups.size > 0
    ? [...serverGroups]
    : [Number(world.properties.virtualserver_default_server_group)]
}

export function channelGroupOf(world: World, client: Client, channel: Channel): number {
  return (
    client.person.channelGroups.get(channel.id) ??
    Number(world.properties.virtualserver_default_channel_group)
  )
}

export function may(world: World, client: Client, name: string, channel?: Channel): boolean {
  return isMore(permissionOf(world, client, name, channel), 0)
}

export function mustHave(world: World, client: Client, name: string, channel?: Channel): void {
  if (!may(world, client, name, channel)) throw new Refusal('missingPermission', { permission: name })
}

export function reaches(
  world: World,
  client: Client,
  power: string,
  needed: number,
  channel?: Channel,
): boolean {
  return !isMore(needed, permissionOf(world, client, power, channel))
}

/** A power must be at least as high as what its target asks for. */
export function mustReach(
  world: World,
  client: Client,
  power: string,
  needed: number,
  channel?: Channel,
): void {
  if (!reaches(world, client, power, needed, channel))
    throw new Refusal('missingPermission', { permission: power })
}

/**
 * Acting on someone else needs the power at all, and as much of it as the other is protected by. What is done to
 * someone within a channel needs it there.
 */
export function mustReachClient(
  world: World,
  client: Client,
  target: Client,
  power: string,
  channel?: Channel,
): void {
  const protection = permissionOf(world, target, power.replace('i_client_', 'i_client_needed_'))
  mustReach(world, client, power, protection === UNLIMITED ? protection : Math.max(1, protection), channel)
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

export function neededPower(channel: Channel, name: string): number {
  return channel.permissions.get(name)?.value ?? 0
}

function isMore(value: number, other: number): boolean {
  return other !== UNLIMITED && (value === UNLIMITED || value > other)
}
