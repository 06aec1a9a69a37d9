import type { ChannelEditSibling } from '@brondal/shared/channel-edit/records.ts'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { findInTree } from '../store/walk-tree.ts'
import type { ChannelEditTarget } from './address.ts'

/** The channels directly below a parent, or those at the top. */
function collectSiblings(tree: TreeNode[], parentId?: string): ChannelEditSibling[] {
  const parent = findInTree(tree, ({ id, type }) => (parentId ? id === parentId : type === 'server'))
  return (
    (parent?.children ?? [])
      .filter(({ type }) => type === 'channel')
      // Of an empty line between channels, people see at least what makes it one.
      .map(({ id, name, meta }) => ({ channelId: id, name: name || (meta?.rawName ?? '') }))
  )
}

function findParentChannelId(tree: TreeNode[], channelId?: string): string | undefined {
  const isParent = ({ type, children }: TreeNode) =>
    type === 'channel' && children?.some(({ id }) => id === channelId)
  return channelId && findInTree(tree, (node) => isParent(node) ?? false)?.id
}

export type ChannelPlace = {
  siblings: ChannelEditSibling[]
  /** The sibling that the channel stands after. Empty for the first place, missing while there is no tree. */
  after?: string
}

/** Where a channel stands: after the sibling that people have chosen, else where the tree has it, and a new one last. */
export function findPlace(
  tree: TreeNode[],
  { mode, channelId, parentChannelId }: ChannelEditTarget,
  chosen?: string,
): ChannelPlace {
  if (tree.length === 0) return { siblings: [], after: chosen }
  const isNew = mode === 'create'
  const family = collectSiblings(tree, isNew ? parentChannelId : findParentChannelId(tree, channelId))
  const siblings = family.filter((sibling) => sibling.channelId !== channelId)
  const last = siblings.at(-1)?.channelId ?? ''
  if (chosen !== undefined) {
    const isThere = chosen === '' || siblings.some((sibling) => sibling.channelId === chosen)
    return { siblings, after: isThere ? chosen : last }
  }
  const position = family.findIndex((sibling) => sibling.channelId === channelId)
  return { siblings, after: position < 0 ? last : (family[position - 1]?.channelId ?? '') }
}

/** An edit moves a channel only if people have chosen a place for it. */
export function placeToSend(
  tree: TreeNode[],
  target: ChannelEditTarget,
  chosen?: string,
): string | undefined {
  const isMeant = target.mode === 'create' || chosen !== undefined
  return isMeant ? findPlace(tree, target, chosen).after : undefined
}
