import { isNetwork, neighboursOf, networksOf } from '@brondal/serving/networks.ts'
import { Refusal } from '../errors.ts'
import { type Lifetime, lifetimeOf } from './channel-lifetime.ts'
import { isStranger, spenderOf } from './people.ts'
import { isMore, permissionOf } from './permissions.ts'
import type { Channel, Client, World } from './world.ts'

/** Whoever enters reads of all at once, and a connection has room for no more. */
const MOST_CHANNELS = 8000
const MOST_TEMPORARY_OF_STRANGERS = 1000
/** Three hundred people behind one address can still sit together in twos. */
const MOST_TEMPORARY_OF_ONE_ADDRESS = 150
/** Everything that walks down the tree goes one call deeper with each level. */
const MOST_LEVELS = 50
const MOST_OF_KIND: Record<Lifetime, string> = {
  permanent: 'i_client_max_permanent_channels',
  semi_permanent: 'i_client_max_semi_channels',
  temporary: 'i_client_max_temporary_channels',
}

/** Who has paid for each new channel. */
export const spenders = new WeakMap<Channel, string>()

/** Before somebody makes a channel, or makes another kind out of an own one. */
export function mustHaveChannelsLeft(world: World, client: Client, lifetime: Lifetime, isNew: boolean): void {
  const own = [...world.channels.values()].filter(({ makerId }) => makerId === client.person.databaseId)
  const ofKind = own.filter((channel) => lifetimeOf(channel) === lifetime)
  const mustBeFewer = (count: number, permission: string) => {
    if (isMore(count + 1, permissionOf(world, client, permission, world.root)))
      throw new Refusal('missingPermission', { permission })
  }
  mustBeFewer(ofKind.length, MOST_OF_KIND[lifetime])
  if (!isNew) return
  mustBeFewer(own.length, 'i_client_max_channels')
  if (world.channels.size >= MOST_CHANNELS) throw new Refusal('noRoomLeft')
  if (lifetime === 'temporary' && isStranger(client.person)) mustLeaveRoomToOthers(world, client)
}

/** Channels within each other stay while somebody is in the innermost. So a few strangers could hold all there are. */
function mustLeaveRoomToOthers({ channels }: World, client: Client): void {
  const payers = [...channels.values()]
    .filter((channel) => lifetimeOf(channel) === 'temporary')
    .map((channel) => spenders.get(channel) ?? '')
    .filter(isNetwork)
  const ofOne = neighboursOf(networksOf(spenderOf(client)), payers, networksOf)
  const isCrowded = ofOne.some(
    ({ neighbours, times }) => neighbours.length >= MOST_TEMPORARY_OF_ONE_ADDRESS * times,
  )
  // Whoever has none yet still gets one.
  const hasSome = ofOne.some(({ neighbours }) => neighbours.length > 0)
  if (isCrowded || (hasSome && payers.length >= MOST_TEMPORARY_OF_STRANGERS)) throw new Refusal('noRoomLeft')
}

/** Before something comes to stand below a channel, with so many levels of its own. Those at the top have depth 0. */
export function mustFitInDepth(world: World, client: Client, parent: Channel, levels: number): void {
  const depth = depthOf(parent) + 1
  if (depth + levels > MOST_LEVELS) throw new Refusal('invalidParameter', { extra: 'cpid' })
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
