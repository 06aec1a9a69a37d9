import type { ChannelEntry } from '../model/model.ts'
import { resolveMaxFamilyClients } from './channel-limits.ts'
import type { TreeClient } from './client-view.ts'
import type { Channels } from './scene.ts'

/** Who is where, with the whole server looked through only once. */
export function indexPlaces(channels: Channels, clients: TreeClient[]) {
  const channelsBelow = Map.groupBy(channels.values(), ({ id, parentID }) =>
    // A channel whose parent nobody knows stands at the top.
    parentID !== id && channels.has(parentID) ? parentID : 0n,
  )
  const clientsIn = Map.groupBy(clients, ({ client }) => client.channelID)
  const below = (id: bigint) => channelsBelow.get(id) ?? []

  const descent = orderByDescent([...below(0n), ...channels.values()], below)
  const maxFamilyClients = new Map<bigint, number>()
  for (const channel of descent) {
    const limit = resolveMaxFamilyClients(channel, maxFamilyClients.get(channel.parentID))
    maxFamilyClients.set(channel.id, limit)
  }
  const familyCounts = new Map<bigint, number>()
  for (const { id } of descent.reverse()) {
    let count = clientsIn.get(id)?.length ?? 0
    for (const child of below(id)) count += familyCounts.get(child.id) ?? 0
    familyCounts.set(id, count)
  }

  return {
    channelsBelow: below,
    clientsIn: (id: bigint) => clientsIn.get(id) ?? [],
    /** Everybody in a channel and in all channels below, and how many there may be. */
    familyOf: (id: bigint) => ({
      count: familyCounts.get(id) ?? 0,
      limit: maxFamilyClients.get(id) ?? Infinity,
    }),
  }
}

/** Each channel after its parent. Where parents stand in a circle, whoever is met first comes first. */
function orderByDescent(starts: ChannelEntry[], below: (id: bigint) => ChannelEntry[]): ChannelEntry[] {
  const met = new Set<ChannelEntry>()
  for (const start of starts) {
    const waiting = [start]
    for (const channel of waiting) {
      if (met.has(channel)) continue
      met.add(channel)
      waiting.push(...below(channel.id))
    }
  }
  return [...met]
}
