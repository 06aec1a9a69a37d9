import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { compareNames } from '../../i18n/compare-names.ts'
import type { ChannelEntry } from '../model/model.ts'
import { isChannelFull } from './channel-limits.ts'
import { orderChannels } from './channel-order.ts'
import { createClientRows } from './client-rows.ts'
import type { TreeClient } from './client-view.ts'
import { createMemory } from './memory.ts'
import { channelNode, serverNode } from './nodes.ts'
import { indexPlaces } from './places.ts'
import type { TreeScene } from './scene.ts'

/** No server that people use comes near it. Deeper channels stand on this level too, behind their parents. */
const DEEPEST_LEVEL = 30

/**
 * The whole tree as the pages draw it: one root, below it the channels, in each its clients and then its channels.
 * With the memory of an earlier tree, whatever did not change is the same object as there.
 */
export function buildLegacyChannelTree(
  scene: TreeScene,
  clients: TreeClient[],
  memory = createMemory(),
): TreeNode[] {
  const { serverName, serverUniqueId, serverIconId, channels, ownChannelId } = scene
  const places = indexPlaces(channels, clients)
  const buildClient = createClientRows(scene, memory)
  const built = new Set<ChannelEntry>()

  function buildChannels(siblings: Iterable<ChannelEntry>, level = 1, parentId?: TreeNode['id']): TreeNode[] {
    const nodes: TreeNode[] = []
    // The next one is always the last here.
    const waiting = [...siblings].reverse()
    for (let channel = waiting.pop(); channel; channel = waiting.pop()) {
      if (built.has(channel)) continue
      built.add(channel)
      const below = orderChannels(places.channelsBelow(channel.id))
      if (level === DEEPEST_LEVEL) {
        waiting.push(...below.toReversed())
        nodes.push(buildChannel(channel, [], parentId))
      } else {
        nodes.push(buildChannel(channel, buildChannels(below, level + 1, `ch-${channel.id}`)))
      }
    }
    return nodes
  }

  function buildChannel(channel: ChannelEntry, channelsBelow: TreeNode[], parentId?: string): TreeNode {
    const { id } = channel
    const isOwn = id === ownChannelId
    const members = places.clientsIn(id).sort(compareClients)
    const isFull = isChannelFull(channel, members.length, places.familyOf(id))
    const children = [...members.map((member) => buildClient(member, channel)), ...channelsBelow]
    return memory.recall(`ch-${id}`, [channel, serverUniqueId, isOwn, isFull, parentId, ...children], () => {
      const node = channelNode(channel, { serverUniqueId, isOwn, isFull, children })
      return parentId ? { ...node, parentId } : node
    })
  }

  const children = [
    ...buildChannels(orderChannels(places.channelsBelow(0n))),
    // Channels whose parents stand in a circle hang below nobody.
    ...buildChannels(channels.values()),
  ]
  const root = memory.recall('server-root', [serverName, serverUniqueId, serverIconId, ...children], () =>
    serverNode(serverName, { serverUniqueId, serverIconId, children }),
  )
  memory.endRound()
  return [root]
}

function compareClients({ client: left }: TreeClient, { client: right }: TreeClient): number {
  return right.talkPower - left.talkPower || compareNames(left.nickname, right.nickname)
}
