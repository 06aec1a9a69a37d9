import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import {
  type ChatTabId,
  isPrivateChat,
  parsePmClid,
  parsePmUid,
} from '@brondal/shared/chat/conversation-id.ts'

export type TreeRowData = {
  node: TreeNode
  depth: number
  /** The place among the nodes with the same parent, from 1, and how many they are. */
  place: number
  siblings: number
}

/** Every node before those below it, as people read the tree. */
export function walkTree(nodes: TreeNode[], visit: (node: TreeNode) => void): void {
  for (const node of nodes) {
    visit(node)
    if (node.children) walkTree(node.children, visit)
  }
}

export function findNode(nodes: TreeNode[], id: string | null | undefined): TreeNode | null {
  return findInTree(nodes, (node) => node.id === id)
}

export function findInTree(nodes: TreeNode[], isWanted: (node: TreeNode) => boolean): TreeNode | null {
  for (const node of nodes) {
    const found = isWanted(node) ? node : node.children && findInTree(node.children, isWanted)
    if (found) return found
  }
  return null
}

/** The rows of the tree. What is below a collapsed node has none. */
export function flattenTree(
  nodes: TreeNode[],
  depth = 0,
  collapsed: ReadonlySet<string> = new Set(),
): TreeRowData[] {
  const rows: TreeRowData[] = []
  const addRows = (level: TreeNode[], depth: number) => {
    for (const [index, node] of level.entries()) {
      rows.push({ node, depth, place: index + 1, siblings: level.length })
      if (node.children && !collapsed.has(node.id)) addRows(node.children, depth + 1)
    }
  }
  addRows(nodes, depth)
  return rows
}

/** People and music bots. */
export function isClientTreeNode({ type }: TreeNode): boolean {
  return type === 'user' || type === 'bot'
}

export function walkTreeClients(nodes: TreeNode[], visit: (client: TreeNode) => void): void {
  walkTree(nodes, (node) => {
    if (isClientTreeNode(node)) visit(node)
  })
}

export function findClient(nodes: TreeNode[], isWanted: (client: TreeNode) => boolean): TreeNode | null {
  return findInTree(nodes, (node) => isClientTreeNode(node) && isWanted(node))
}

export function filterClientNodeIds(nodes: TreeNode[], ids: string[]): string[] {
  const clients = new Set<string>()
  walkTreeClients(nodes, ({ id }) => clients.add(id))
  return ids.filter((id) => clients.has(id))
}

export const isOwnClient = ({ flags }: TreeNode): boolean => flags?.includes('self') ?? false
export const findOwnClient = (tree: TreeNode[]): TreeNode | null => findClient(tree, isOwnClient)

/** The channel of the own client. */
export function findOwnChannelId(tree: TreeNode[]): string | null {
  return resolveParentChannelId(findOwnClient(tree)?.parentId)
}

/** The channel that a client is in. */
export function findChannelOf(tree: TreeNode[], clientNodeId: string): TreeNode | null {
  return findInTree(
    tree,
    ({ type, children }) => type === 'channel' && (children?.some(({ id }) => id === clientNodeId) ?? false),
  )
}

export function resolveParentChannelId(parentId: string | null | undefined): string | null {
  if (!parentId) return null
  return parentId.startsWith('ch-') ? parentId : `ch-${parentId.replace(/^c-(?=\d)/, '')}`
}

/** The nickname without groups and away message, which stand in the name of the row. */
export function treeClientNickname({ meta, name }: TreeNode): string {
  return meta?.nickname || name
}

export function treeClientUniqueId({ meta }: TreeNode): string | null {
  return meta?.uid?.trim() || null
}

/** The client id that the node carries, else the one in its id. */
export function parseClientNumericId(nodeId: string, meta?: { clid?: unknown }): number | null {
  return positiveInteger(meta?.clid) ?? positiveInteger(nodeId.replace(/^[ub]-/, ''))
}

export const clientIdOf = ({ id, meta }: TreeNode): number | null => parseClientNumericId(id, meta)

/** Somebody who was here a moment ago, maybe with another client id by now: servers give theirs to the next one. */
export function findPerson(
  tree: TreeNode[],
  { clientId, uniqueId }: { clientId?: number | null; uniqueId?: string | null },
): TreeNode | null {
  const canBe = (client: TreeNode) => !uniqueId || treeClientUniqueId(client) === uniqueId
  const sameId = clientId
    ? findClient(tree, (client) => clientIdOf(client) === clientId && canBe(client))
    : null
  return sameId ?? (uniqueId ? findClient(tree, canBe) : null)
}

export function uidForClientClid(tree: TreeNode[], clientId: number): string | null {
  const client = findClient(
    tree,
    (node) => clientIdOf(node) === clientId && treeClientUniqueId(node) !== null,
  )
  return client && treeClientUniqueId(client)
}

/** What can be collapsed: channels and servers that have something below them. */
export function collectCollapsibleIds(nodes: TreeNode[]): string[] {
  const ids: string[] = []
  walkTree(nodes, ({ id, type, children }) => {
    if ((type === 'channel' || type === 'server') && children?.length) ids.push(id)
  })
  return ids
}

/** The server's own chat, which every tree brings with it. */
export function collectChannelTabs(tree: TreeNode[]): string[] {
  return tree.filter(({ type }) => type === 'server').map(({ id }) => id)
}

/** What a conversation is called, as long as its channel or partner is there. */
export function chatTabLabelFromTree(tree: TreeNode[], tabId: ChatTabId): string | undefined {
  if (!isPrivateChat(tabId)) return findNode(tree, tabId)?.name
  const partner = findClient(tree, partnerOf(tabId))
  return partner ? treeClientNickname(partner) : undefined
}

/** Whether a conversation is the private one with this client. */
export const isPartnerIn = (tabId: ChatTabId, client: TreeNode): boolean => partnerOf(tabId)(client)

function partnerOf(tabId: ChatTabId): (client: TreeNode) => boolean {
  const uid = parsePmUid(tabId)
  const clientId = parsePmClid(tabId)
  if (uid) return (client) => treeClientUniqueId(client) === uid
  return (client) => clientId !== null && clientIdOf(client) === clientId
}

/** Ids come as numbers and as texts. */
export function positiveInteger(value: unknown): number | null {
  const number = ['number', 'string', 'bigint'].includes(typeof value) ? Number(value) : 0
  return Number.isSafeInteger(number) && number > 0 ? number : null
}
