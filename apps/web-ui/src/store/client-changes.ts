import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { isClientTreeNode, treeClientUniqueId } from './walk-tree.ts'

/** A client as it was, and as it is. Who has just come was not there, and who has left is not. */
export type ClientChange = { was?: TreeNode; is?: TreeNode }

/** All that differ between two trees of one server, those who left first. What both trees share is not looked at. */
export function clientChanges(before: TreeNode[], after: TreeNode[]): ClientChange[] {
  const changes = new Map<string, ClientChange>()
  for (const was of clientsOnlyIn(before, after)) changes.set(personOf(was), { was })
  for (const is of clientsOnlyIn(after, before))
    changes.set(personOf(is), { ...changes.get(personOf(is)), is })
  return [...changes.values()]
}

export const newcomers = (changes: ClientChange[]): TreeNode[] =>
  changes.flatMap(({ was, is }) => (is && !was ? is : []))

function clientsOnlyIn(nodes: TreeNode[], others: TreeNode[]): TreeNode[] {
  const othersById = new Map(others.map((node) => [node.id, node]))
  return nodes.flatMap((node) => {
    const other = othersById.get(node.id)
    if (other === node) return []
    const below = clientsOnlyIn(node.children ?? [], other?.children ?? [])
    return isClientTreeNode(node) ? [node, ...below] : below
  })
}

/** Client ids are given out again. */
const personOf = (client: TreeNode) => `${client.id} ${treeClientUniqueId(client)}`
