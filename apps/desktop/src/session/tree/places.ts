import type { TreeClient } from './client-view.ts'
import type { Channels } from './scene.ts'

/** Who is where, with the whole server looked through only once. */
export function indexPlaces(channels: Channels, clients: TreeClient[]) {
  const channelsBelow = Map.groupBy(channels.values(), ({ id, parentID }) =>
    // A channel whose parent nobody knows stands at the top.
    parentID !== id && channels.has(parentID) ? parentID : 0n,
  )
  const clientsIn = Map.groupBy(clients, ({ client }) => client.channelID)
  const familyCounts = new Map<bigint, number>()

  /** How many people are in a channel and in all channels below. */
  function familyCount(id: bigint): number {
    const known = familyCounts.get(id)
    if (known !== undefined) return known
    // Parents may stand in a circle: the second time round nobody is counted again.
    familyCounts.set(id, 0)
    let count = clientsIn.get(id)?.length ?? 0
    for (const child of channelsBelow.get(id) ?? []) count += familyCount(child.id)
    familyCounts.set(id, count)
    return count
  }

  return {
    channelsBelow: (id: bigint) => channelsBelow.get(id) ?? [],
    clientsIn: (id: bigint) => clientsIn.get(id) ?? [],
    familyCount,
  }
}
