import { Refusal } from '../errors.ts'
import { lifetimeOf } from './channel-lifetime.ts'
import { withDescendants } from './channels.ts'
import { knowsPassword } from './guesses.ts'
import { countPeople } from './head-count.ts'
import { may, mustHave, passes } from './permissions.ts'
import type { Channel, Client, World } from './world.ts'

export function mustBeAbleToJoin(world: World, client: Client, channel: Channel, password: string): void {
  mustHaveAccess(world, client, channel, password)
  if (isFull(channel) && !may(world, client, 'b_channel_join_ignore_maxclients', channel)) {
    throw new Refusal('channelFull')
  }
}

/** Before somebody goes elsewhere on their own. Others may still take them along. */
export function mustBeFreeToGo(world: World, client: Client): void {
  if (may(world, client, 'b_client_is_sticky') && !may(world, client, 'b_client_ignore_sticky'))
    throw new Refusal('mustStay')
}

/** Whoever is in a channel, or could be if there were room, may have to do with what it holds. */
export function mustHaveAccess(world: World, client: Client, channel: Channel, password: string): void {
  if (client.channel === channel || channel === world.root) return
  mustHave(world, client, `b_channel_join_${lifetimeOf(channel)}`, channel)
  if (!passes(world, client, 'join', channel)) {
    throw new Refusal('missingPermission', { permission: 'i_channel_join_power' })
  }
  if (
    !may(world, client, 'b_channel_join_ignore_password', channel) &&
    !knowsPassword(world, client, password, channel.passwordHash)
  ) {
    throw new Refusal('wrongChannelPassword')
  }
}

function isFull(channel: Channel): boolean {
  const { channel_flag_maxclients_unlimited, channel_maxclients } = channel.properties
  if (channel_flag_maxclients_unlimited === '0' && countPeople(channel.clients) >= Number(channel_maxclients))
    return true
  return isFamilyFull(channel)
}

/** A limit for the whole family counts the people in all channels below the one that sets it. */
function isFamilyFull(channel: Channel): boolean {
  const { properties, parent } = channel
  if (properties.channel_flag_maxfamilyclients_inherited === '1')
    return parent?.parent ? isFamilyFull(parent) : false
  if (properties.channel_flag_maxfamilyclients_unlimited === '1') return false
  const people = withDescendants(channel).reduce((sum, { clients }) => sum + countPeople(clients), 0)
  return people >= Number(properties.channel_maxfamilyclients)
}
