import { Refusal } from '../errors.ts'
import { type Lifetime, lifetimeOf } from './channel-lifetime.ts'
import { isMore, permissionOf } from './permissions.ts'
import type { Channel, Client, World } from './world.ts'

const MOST_OF_KIND: Record<Lifetime, string> = {
  permanent: 'i_client_max_permanent_channels',
  semi_permanent: 'i_client_max_semi_channels',
  temporary: 'i_client_max_temporary_channels',
}

/** Before somebody makes a channel, or makes another kind out of an own one. */
export function mustHaveChannelsLeft(world: World, client: Client, lifetime: Lifetime, isNew: boolean): void {
  const own = [...world.channels.values()].filter(({ makerId }) => makerId === client.person.databaseId)
  const ofKind = own.filter((channel) => lifetimeOf(channel) === lifetime)
  const mustBeFewer = (count: number, permission: string) => {
    if (isMore(count + 1, permissionOf(world, client, permission, world.root)))
      throw new Refusal('missingPermission', { permission })
  }
  mustBeFewer(ofKind.length, MOST_OF_KIND[lifetime])
  if (isNew) mustBeFewer(own.length, 'i_client_max_channels')
}

/** Before something comes to stand below a channel, with so many levels of its own. Those at the top have depth 0. */
export function mustFitInDepth(world: World, client: Client, parent: Channel, levels: number): void {
  const depth = depthOf(parent) + 1
  const refuse = (permission: string) => {
    throw new Refusal('missingPermission', { permission })
  }
  if (isMore(depth + levels - 1, permissionOf(world, client, 'i_channel_max_depth', parent)))
    refuse('i_channel_max_depth')
  if (isMore(permissionOf(world, client, 'i_channel_min_depth', parent), depth)) refuse('i_channel_min_depth')
}

/** The root, which stands for the server, lies above all channels. */
function depthOf({ parent }: Channel): number {
  return parent ? depthOf(parent) + 1 : -1
}
