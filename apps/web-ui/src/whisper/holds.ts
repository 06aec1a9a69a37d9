import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { normalizeBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { WhisperHoldBinding } from '@brondal/shared/whisper/records.ts'
import { isClientTreeNode, isOwnClient, walkTree } from '../store/walk-tree.ts'
import { type StoredWhisperList, treeNodeChannelId, treeNodeClientId, treeNodeClientUid } from './lists.ts'

/** The lists that have a key, as the main process wants to know them. */
export function buildHolds(
  lists: readonly StoredWhisperList[],
  serverKey: string,
  tree: TreeNode[],
): WhisperHoldBinding[] {
  return lists
    .map((list) => ({ list, binding: normalizeBinding(list.hotkey) }))
    .filter(({ binding }) => binding)
    .map(({ list, binding }) => {
      const { uids, channelIds } = whisperTargetIdentities(list, serverKey)
      return {
        id: list.id,
        binding,
        ...resolveWhisperTargets(list, serverKey, tree),
        targetUids: uids,
        targetChannelIds: channelIds,
        targetCount: list.targets.length,
        label: list.name,
        serverKey,
      }
    })
}

/** Whom a list means on this server, by what lasts. */
function whisperTargetIdentities(
  { targets }: StoredWhisperList,
  serverKey: string,
): { uids: string[]; channelIds: number[] } {
  const here = serverKey ? targets.filter((target) => target.serverKey === serverKey) : []
  return {
    uids: [...new Set(here.flatMap(({ uid }) => uid ?? []))],
    channelIds: [...new Set(here.flatMap(({ channelId }) => channelId ?? []))],
  }
}

/** Those of them who are there now. */
function resolveWhisperTargets(
  list: StoredWhisperList,
  serverKey: string,
  tree: TreeNode[],
): { clientIds: number[]; channelIds: number[] } {
  const wanted = whisperTargetIdentities(list, serverKey)
  const [uids, channels] = [new Set(wanted.uids), new Set(wanted.channelIds)]
  const clientIds: number[] = []
  const channelIds: number[] = []
  if (uids.size + channels.size === 0) return { clientIds, channelIds }
  walkTree(tree, (node) => {
    if (node.type === 'channel') {
      const channelId = treeNodeChannelId(node)
      if (channelId && channels.has(channelId)) channelIds.push(channelId)
    } else if (isClientTreeNode(node) && uids.has(treeNodeClientUid(node) ?? '') && !isOwnClient(node)) {
      const clientId = treeNodeClientId(node)
      if (clientId) clientIds.push(clientId)
    }
  })
  return { clientIds, channelIds }
}
