import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { type ClientChatRef, parseClientChatRef } from '@brondal/shared/chat/client-link.ts'
import type { KeyboardEvent, MouseEvent } from 'react'
import { showTreeContextMenu } from '../context-menu/fill-lists.ts'
import { menuPoint } from '../menus/menu-point.ts'
import { useClientStore } from '../store/client-store.ts'
import { findPerson, treeClientNickname, treeClientUniqueId, walkTreeClients } from '../store/walk-tree.ts'

/** Opens the menu of whom a link in somebody's text names. Answers whether there is a link. */
export function openClientLink(event: MouseEvent | KeyboardEvent): boolean {
  const link = (event.target as Element).closest<HTMLElement>('[data-client-href]')
  if (!link) return false
  event.preventDefault()
  const client = parseClientChatRef(link.dataset.clientHref!)
  const { clientX = 0, clientY = 0 } = event as Partial<MouseEvent>
  if (client) openChatClientMenu(client, ...menuPoint({ clientX, clientY, currentTarget: link }), 'others')
  return true
}

/** Opens the menu of somebody whom the chat names, also when they have left. */
export async function openChatClientMenu(
  ref: ClientChatRef,
  x: number,
  y: number,
  namedBy: 'us' | 'others',
): Promise<void> {
  const { tree, connectionState, activeConnectionId, handleContextAction } = useClientStore.getState()
  const client = findClientNodeInTree(tree, ref) ?? createOfflineClientNode(ref)
  const chosen = client && (await showTreeContextMenu(client, connectionState, x, y, namedBy))
  // On another server, the same ids are other people.
  if (chosen && useClientStore.getState().activeConnectionId === activeConnectionId)
    await handleContextAction(chosen, client)
}

/** The referenced client, if still there: by client id, else by unique id, else by a nickname that nobody shares. */
export function findClientNodeInTree(tree: TreeNode[], { clid, uid, name }: ClientChatRef): TreeNode | null {
  // Servers give client ids away again, and nicknames can be taken: with another unique id it is a stranger.
  const canBe = (node: TreeNode) => !uid || [uid, null].includes(treeClientUniqueId(node))
  const byId = findPerson(tree, { clientId: clid, uniqueId: uid })
  if (byId || !name) return byId

  const namesakes: TreeNode[] = []
  walkTreeClients(tree, (node) => {
    if (treeClientNickname(node).trim().toLowerCase() === name.toLowerCase() && canBe(node))
      namesakes.push(node)
  })
  return namesakes.length === 1 ? namesakes[0]! : null
}

/** Stands in for a client who is not on the server. */
export function createOfflineClientNode({ clid, uid, name }: ClientChatRef): TreeNode | null {
  if (!uid && !name) return null
  const nickname = name || uid
  return {
    id: uid ? `offline-uid-${encodeURIComponent(uid)}` : `offline-nick-${encodeURIComponent(name)}`,
    type: 'user',
    name: nickname,
    parentId: null,
    flags: ['offline'],
    meta: { offline: true, nickname, ...(uid && { uid }), ...(clid && { clid }) },
  }
}
