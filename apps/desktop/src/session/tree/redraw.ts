import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { createClientRows } from './client-rows.ts'
import type { TreeClient } from './client-view.ts'
import type { Memory } from './memory.ts'
import type { TreeScene } from './scene.ts'

/**
 * The last tree with some of its clients as they look now. Talk lamps change several times a second: nobody looks
 * through thousands of others for them.
 */
export function redrawClients(scene: TreeScene, clients: TreeClient[], memory: Memory): TreeNode[] {
  const lastNode = (key: unknown) => memory.last(key) as TreeNode | undefined
  const buildClient = createClientRows(scene, memory)

  function putInPlace(before: TreeNode, after: TreeNode): void {
    // Who has lost their parent hangs below the root, and still names it.
    const above = [lastNode(before.parentId), lastNode('server-root')]
    const parent = above.find((node) => node?.children?.includes(before))
    if (before === after || !parent) return
    const children = parent.children?.map((child) => (child === before ? after : child))
    const changed = { ...parent, children }
    memory.amend(parent.id, changed)
    putInPlace(parent, changed)
  }

  for (const member of clients) {
    const before = lastNode(member.client.id)
    const channel = scene.channels.get(member.client.channelID)
    if (before && channel) putInPlace(before, buildClient(member, channel))
  }
  return [lastNode('server-root')].filter((root) => root !== undefined)
}
