import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { showTreeBackgroundContextMenu, showTreeContextMenu } from '../context-menu/fill-lists.ts'
import { useClientStore } from '../store/client-store.ts'
import { isClientTreeNode, isOwnClient } from '../store/walk-tree.ts'

const store = () => useClientStore.getState()

export function selectRow({ id, type }: TreeNode): void {
  store().selectNode(id, type)
}

/** Enters a channel, or opens the chat with somebody. */
export function openRow(node: TreeNode): void {
  if (node.type === 'channel') store().joinChannel(node.id)
  else if (isClientTreeNode(node) && !isOwnClient(node)) store().handleContextAction('user.chat', node)
}

/** The files of a channel, or how somebody is connected. */
export function openRowDetails(node: TreeNode): void {
  if (isClientTreeNode(node)) store().handleContextAction(`${node.type}.connectionInfo`, node)
  else if (node.type === 'channel') store().handleContextAction('channel.files', node)
}

/** Without a node, the menu of the tree itself. Ends once the menu has closed. */
export async function openRowMenu(node: TreeNode | undefined, x: number, y: number): Promise<void> {
  const { connectionState, activeConnectionId, tree } = store()
  const target = node ?? tree.find(({ type }) => type === 'server') ?? tree[0]
  if (!target || target.type === 'spacer') return
  const actionId = node
    ? await showTreeContextMenu(node, connectionState, x, y)
    : await showTreeBackgroundContextMenu(connectionState, x, y)
  // On another server the same ids belong to others.
  if (actionId && store().activeConnectionId === activeConnectionId) {
    store().handleContextAction(actionId, target)
  }
}
