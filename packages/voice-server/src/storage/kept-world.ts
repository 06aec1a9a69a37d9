import { record } from '@brondal/serving/records/record.ts'
import type { StoredFile } from '../files/store.ts'
import { type KeptBot, keptBots } from '../music/bots.ts'
import type { KeptChannel } from '../records/kept-channel.ts'
import type { Lasting } from '../records/lasting.ts'
import { lifetimeOf } from '../world/channel-lifetime.ts'
import { openChannel, withDescendants } from '../world/channels.ts'
import { newLasting } from '../world/lasting.ts'
import type { Channel, World } from '../world/world.ts'

/** All that outlasts a server. An older one has left less. */
export type Kept = Partial<Lasting> & {
  root: KeptChannel
  channels: Map<number, KeptChannel>
  /** The channels that lie in each, in the order in which people see them. */
  tree: Record<number, number[]>
  /** By their places. */
  files: Map<string, StoredFile>
  /** By their unique ids. */
  bots: Record<string, KeptBot>
}

const NEW = newLasting()
const LASTING = Object.keys(NEW) as (keyof Lasting)[]
export const NOTHING = {
  ...NEW,
  root: {},
  channels: new Map(),
  tree: {},
  files: new Map(),
  bots: {},
}

export function keptOf(world: World): Kept {
  const { root, channels, files } = world
  const parents = [root, ...channels.values()].filter(({ children }) => children.length > 0)
  return {
    ...(Object.fromEntries(LASTING.map((name) => [name, world[name]])) as Lasting),
    root,
    channels,
    tree: Object.fromEntries(parents.map(({ id, children }) => [id, children.map((child) => child.id)])),
    files: files.byPlace,
    bots: Object.fromEntries(keptBots(world).map((bot) => [bot.uid, bot])),
  }
}

/** Only permanent channels outlast the server, and those in which they lie. */
export function restoreChannels(world: World, { root, channels, tree }: Kept): void {
  const open = (kept: KeptChannel, parent: Channel | null): Channel => {
    const channel = openChannel(kept, parent)
    const children = (tree[kept.id] ?? []).map((id) => open(channels.get(id)!, channel))
    channel.children = children.filter(
      (child) => child.children.length > 0 || lifetimeOf(child) === 'permanent',
    )
    return channel
  }
  world.root = open(record(root), null)
  world.channels = channels as Map<number, Channel>
  const lasting = new Set(withDescendants(world.root))
  for (const channel of world.channels.values()) if (!lasting.has(channel)) channels.delete(channel.id)
  // Whoever has been given nothing else may be forgotten.
  for (const { channelGroups, channelPermissions } of world.people.values()) {
    for (const given of [channelGroups, channelPermissions])
      for (const id of given.keys()) if (!channels.has(id)) given.delete(id)
  }
}
