import type { TreeNode } from './records.ts'

/**
 * What turns the nodes of one level, with all below them, into those of the next tree. A tree of thousands of people
 * is too much to send for one talk lamp.
 */
export type TreePatch = {
  /** New and changed nodes. */
  changed: (Omit<TreeNode, 'children'> & { children?: TreePatch })[]
  /** All ids of the level, when they are not the same in the same order as before. */
  order?: string[]
}

/** A node that is the same object in both trees is unchanged, and so is all that is below it. */
export function treePatch(before: TreeNode[], after: TreeNode[]): TreePatch {
  const known = new Map(before.map((node) => [node.id, node]))
  const changed = after
    .filter((node) => known.get(node.id) !== node)
    .map(({ children, ...node }) =>
      children ? { ...node, children: treePatch(known.get(node.id)?.children ?? [], children) } : node,
    )
  const isSameOrder = before.length === after.length && before.every(({ id }, at) => id === after[at]?.id)
  return isSameOrder ? { changed } : { changed, order: after.map(({ id }) => id) }
}

/** Only for the tree that the patch was made from. What did not change stays the same object here too. */
export function applyTreePatch(tree: TreeNode[], { changed, order }: TreePatch): TreeNode[] {
  const nodes = new Map(tree.map((node) => [node.id, node]))
  for (const { children, ...node } of changed) {
    const below = children && applyTreePatch(nodes.get(node.id)?.children ?? [], children)
    nodes.set(node.id, below ? { ...node, children: below } : node)
  }
  return order ? order.map((id) => nodes.get(id)!) : [...nodes.values()]
}
