import { applyTreePatch, type TreePatch, treePatch } from './patch.ts'
import type { TreeNode } from './records.ts'

/** How a changed tree travels to a page: what is new since the revision that the page holds, 0 for none. */
export type TreeChange = { connectionId: string; since: number; revision: number; patch: TreePatch }

type HeldTree = { revision: number; tree: TreeNode[] }

/** What one page has been told, by server tab. The main process keeps this for each page, and the page itself. */
export type HeldTrees = Map<string, HeldTree>

const NOTHING: HeldTree = { revision: 0, tree: [] }

export function describeTreeChange(held: HeldTrees, connectionId: string, tree: TreeNode[]): TreeChange {
  const before = held.get(connectionId) ?? NOTHING
  const revision = before.revision + 1
  hold(held, connectionId, { revision, tree })
  return { connectionId, since: before.revision, revision, patch: treePatch(before.tree, tree) }
}

/** The whole tree, or undefined when the change was made for what the page held before it loaded anew. */
export function restoreTree(held: HeldTrees, change: TreeChange): TreeNode[] | undefined {
  const before = change.since === 0 ? NOTHING : held.get(change.connectionId)
  if (before?.revision !== change.since) return undefined
  const tree = applyTreePatch(before.tree, change.patch)
  hold(held, change.connectionId, { revision: change.revision, tree })
  return tree
}

function hold(held: HeldTrees, connectionId: string, current: HeldTree): void {
  if (current.tree.length > 0) held.set(connectionId, current)
  else held.delete(connectionId)
}
