import { forgetChannel, withDescendants } from './channels.ts'
import { countPeople } from './head-count.ts'
import { logEvent } from './log.ts'
import { invokedBy } from './notify.ts'
import { tellOfChannel } from './views.ts'
import type { Channel, Client, World } from './world.ts'

export type Lifetime = 'permanent' | 'semi_permanent' | 'temporary'

export function lifetimeOf({ properties }: Pick<Channel, 'properties'>): Lifetime {
  if (properties.channel_flag_permanent === '1') return 'permanent'
  return properties.channel_flag_semi_permanent === '1' ? 'semi_permanent' : 'temporary'
}

/** A timer for longer than this, which is 25 days, would run out at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1

/** A temporary channel lasts until it has held nobody, and no other channel, for its delete delay. */
export function removeWhenAbandoned(world: World, channel: Channel): void {
  clearTimeout(channel.removal)
  removeAfter(world, channel, Number(channel.properties.channel_delete_delay) * 1000)
}

function removeAfter(world: World, channel: Channel, delayMs: number): void {
  if (!isAbandoned(world, channel)) return
  const next = Math.min(delayMs, LONGEST_TIMER_MS)
  if (next > 0) {
    channel.removal = setTimeout(removeAfter, next, world, channel, delayMs - next)
    return
  }
  sendBotsAway(world, channel)
  if (world.channels.has(channel.id)) dropChannel(world, channel, null)
}

/** Before a channel goes. With its last bot, an empty one may go at once. */
export function sendBotsAway({ musicBots }: World, channel: Channel): void {
  const family = withDescendants(channel)
  for (const { client, retreat } of musicBots.values()) if (family.includes(client.channel)) retreat()
}

/** Removes a channel that holds nobody, with all below it. */
export function dropChannel(world: World, channel: Channel, invoker: Client | null): void {
  const parent = channel.parent!
  logEvent({ world, client: invoker }, 'channel', 'channel deleted', {
    channel: channel.properties.channel_name!,
  })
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
    channel.children.length === 0 &&
    countPeople(channel.clients) === 0
  )
}
