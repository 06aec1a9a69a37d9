import { invokedBy } from '../notify.ts'
import { forgetChannel, withDescendants } from './channels.ts'
import { tellOfChannel } from './views.ts'
import type { Channel, Client, World } from './world.ts'

export type Lifetime = 'permanent' | 'semi_permanent' | 'temporary'

export function lifetimeOf({ properties }: Pick<Channel, 'properties'>): Lifetime {
  if (properties.channel_flag_permanent === '1') return 'permanent'
  return properties.channel_flag_semi_permanent === '1' ? 'semi_permanent' : 'temporary'
}

/** A temporary channel lasts until nobody has been in it, or below it, for its delete delay. */
export function removeWhenAbandoned(world: World, channel: Channel): void {
  if (!isAbandoned(world, channel)) return
  const delayMs = Number(channel.properties.channel_delete_delay) * 1000
  clearTimeout(channel.removal)
  if (delayMs === 0) dropChannel(world, channel, null)
  else {
    channel.removal = setTimeout(() => {
      if (isAbandoned(world, channel)) dropChannel(world, channel, null)
    }, delayMs)
  }
}

/** Removes a channel that holds nobody, with all below it. */
export function dropChannel(world: World, channel: Channel, invoker: Client | null): void {
  const parent = channel.parent!
  for (const gone of withDescendants(channel).reverse()) {
    tellOfChannel(world, gone, 'notifychanneldeleted', () => ({ cid: gone.id, ...invokedBy(invoker) }))
  }
  forgetChannel(world, channel)
  removeWhenAbandoned(world, parent)
}

function isAbandoned(world: World, channel: Channel): boolean {
  return (
    world.channels.has(channel.id) &&
    lifetimeOf(channel) === 'temporary' &&
    withDescendants(channel).every(({ clients }) => clients.size === 0)
  )
}
