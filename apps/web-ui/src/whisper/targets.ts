/*
 * Makes whisper targets from rows of the channel tree and merges them into a list. addTargets in
 * edit-lists.ts calls the three exported functions in turn: targetFromNode builds candidates,
 * usableTargets drops those without a server or identity, and withTargets appends the new ones.
 * buildHolds uses the same filter, so both agree on who can be reached.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { isClientTreeNode, isOwnClient, treeClientNickname, walkTree } from '../store/walk-tree.ts'
import { type StoredWhisperTarget, treeNodeChannelId, treeNodeClientUid, whisperTargetId } from './lists.ts'

/** Whom a row of the tree stands for, with all channels below it when wanted. */
export function targetFromNode(
  node: TreeNode,
  serverKey: string,
  includeSubchannels: boolean,
): StoredWhisperTarget[] {
  if (node.type === 'channel') {
    const channels: TreeNode[] = []
    // Starts from the row itself and not from its children, so the chosen channel is among the
    // results.
    walkTree([node], (below) => below.type === 'channel' && channels.push(below))
    return (includeSubchannels ? channels : [node]).map((channel) =>
      channelTarget(channel, serverKey, includeSubchannels),
    )
  }
  if (!isClientTreeNode(node) || isOwnClient(node)) return []
  const uid = treeNodeClientUid(node) ?? undefined
  // Without a unique id the row's own id stands in, but uid stays undefined and usableTargets
  // drops the target later.
  const id = whisperTargetId('client', serverKey, uid ?? node.id)
  return [{ id, kind: 'client', label: treeClientNickname(node), uid, serverKey }]
}

function channelTarget(node: TreeNode, serverKey: string, includeSubchannels: boolean): StoredWhisperTarget {
  const channelId = treeNodeChannelId(node)
  const id = whisperTargetId('channel', serverKey, channelId ?? node.id)
  const channel = { id, kind: 'channel', label: node.name, channelId, serverKey } as const
  return includeSubchannels ? { ...channel, includeSubchannels } : channel
}

/** Without those whom nobody could find again. */
export const usableTargets = (targets: StoredWhisperTarget[]): StoredWhisperTarget[] =>
  targets.filter(({ serverKey, uid, channelId }) => serverKey && (uid || channelId))

/** Nobody stands in a list twice. */
export function withTargets(
  targets: StoredWhisperTarget[],
  added: StoredWhisperTarget[],
): StoredWhisperTarget[] {
  // Whoever is already listed keeps the old entry and place: adding a and b to a list with a
  // appends only b.
  const known = new Set(targets.map(({ id }) => id))
  return [...targets, ...added.filter(({ id }) => !known.has(id))]
}
