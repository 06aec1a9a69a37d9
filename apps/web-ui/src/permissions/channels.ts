import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { positiveInteger } from '../store/walk-tree.ts'

export type ChannelEntry = { id: number; name: string; depth: number }

/** The channels in the order of the tree, those below the server at depth 0. */
export function flattenChannels(nodes: readonly TreeNode[], depth = 0): ChannelEntry[] {
  return nodes.flatMap(({ id, type, name, children = [] }) => {
    const channelId = type === 'channel' ? positiveInteger(id.replace(/^ch?-/, '')) : null
    const below = flattenChannels(children, type === 'channel' ? depth + 1 : depth)
    return channelId ? [{ id: channelId, name, depth }, ...below] : below
  })
}

/** The tree is another whenever somebody speaks. The list stays the same until one of its channels is another. */
export function createChannelReader() {
  let known: { tree?: TreeNode[]; channels: ChannelEntry[] } = { channels: [] }
  return (tree: TreeNode[]): ChannelEntry[] => {
    if (tree !== known.tree) {
      const channels = flattenChannels(tree)
      known = { tree, channels: isSame(known.channels, channels) ? known.channels : channels }
    }
    return known.channels
  }
}

const isSame = (before: ChannelEntry[], after: ChannelEntry[]) =>
  before.length === after.length &&
  before.every(({ id, name, depth }, index) => {
    const other = after[index]!
    return id === other.id && name === other.name && depth === other.depth
  })
