import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ChannelEntry } from '../model/model.ts'
import { buildClientTrailingIcons, formatClientDisplayName } from './client-label.ts'
import { type TreeClient, viewClient } from './client-view.ts'
import type { Memory } from './memory.ts'
import { clientNode } from './nodes.ts'
import type { TreeScene } from './scene.ts'

/** Builds the nodes of the clients in one scene. */
export function createClientRows(scene: TreeScene, memory: Memory) {
  const { serverUniqueId, serverGroups, channelGroups } = scene
  const { ownClientId, ownChannelId, isDeafened } = scene
  const groups = [...serverGroups.values(), ...channelGroups.values()]
  const surroundings = memory.recall('surroundings', [ownClientId, serverUniqueId, ...groups], () => [
    ...[ownClientId, serverUniqueId, [...serverGroups], [...channelGroups]],
  ])

  return (member: TreeClient, channel: ChannelEntry): TreeNode => {
    const { client, visual, properties, recording } = member
    const isSelf = client.id === ownClientId
    const isHeard = !isDeafened && (isSelf || channel.id === ownChannelId)
    const badges = properties?.client_badges
    const parts = [client, visual, properties, recording, channel, isHeard, surroundings]
    return memory.recall(client.id, parts, () => {
      const view = viewClient(member, isSelf)
      const name = formatClientDisplayName(view, serverGroups, channelGroups)
      // Most people share their groups with many others, and so this list.
      const iconsKey = `${view.serverGroups}|${view.channelGroupId}|${view.iconId}|${badges}`
      const trailingIcons = memory.recall(iconsKey, [surroundings], () =>
        buildClientTrailingIcons(view, serverUniqueId, serverGroups, channelGroups, badges),
      )
      return clientNode(view, channel, { name, isSelf, isHeard, trailingIcons })
    })
  }
}
