import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { ContextMenuItem } from '@brondal/shared/context-menu/records.ts'
import type { PermissionGroup } from '@brondal/shared/permissions/records.ts'
import { isServed } from '../bridge/brondal.ts'
import { findMenuEntry, sep, showMenu } from '../menus/entries.ts'
import { useClientStore } from '../store/client-store.ts'
import { flattenTree, treeClientNickname, treeClientUniqueId } from '../store/walk-tree.ts'
import { isContextActionOffered } from './actions/table.ts'
import {
  buildOfflineClientContextMenu,
  buildTreeBackgroundContextMenu,
  buildTreeContextMenu,
} from './node-menus.ts'

const MOST_GROUPS = 40
const MOST_CHANNELS = 50
const DEEPEST_INDENT = 4

const isOffered = (actionId: string) => isContextActionOffered(actionId, useClientStore.getState())
const shownTab = () => useClientStore.getState().shownTab()

/**
 * Shows the menu of a node and answers the id of the chosen action, or null. In a chat it says whose it is: lines move up
 * under the pointer, and others call people as they like. Whom these name may be anybody who is away, and is not banned
 * by it.
 */
export async function showTreeContextMenu(
  node: TreeNode,
  connectionState: ConnectionState,
  x: number,
  y: number,
  namedBy?: 'us' | 'others',
): Promise<string | null> {
  if (node.flags?.includes('offline') || node.meta?.offline)
    return showOfflineClientContextMenu(node, x, y, namedBy !== 'others')
  const items = buildTreeContextMenu(node, connectionState)
  const enabled = connectionState === 'connected'
  if (node.type === 'user') {
    const [channelGroups, serverGroups] = await Promise.all([listGroups('channel'), listGroups('server')])
    fillChannelGroups(items, channelGroups, enabled)
    fillServerGroups(items, serverGroups, enabled, node)
  }
  fillMoveTargets(items, enabled)
  if (namedBy) {
    const whose = { id: 'user.info', label: treeClientNickname(node), icon: 'client-about', enabled }
    // Beside the pointer: further down, menus open upwards.
    if (y > innerHeight / 2) items.push(sep, whose)
    else items.unshift(whose, sep)
  }
  return showMenu(items, x, y, isOffered)
}

export function showTreeBackgroundContextMenu(connectionState: ConnectionState, x: number, y: number) {
  return showMenu(buildTreeBackgroundContextMenu(connectionState), x, y, isOffered)
}

export async function showOfflineClientContextMenu(
  node: TreeNode,
  x: number,
  y: number,
  isSure = true,
): Promise<string | null> {
  const connected = useClientStore.getState().connectionState === 'connected'
  const uniqueId = treeClientUniqueId(node)
  const banIdsForUid = connected && uniqueId ? await findBans(uniqueId) : []
  return showMenu(buildOfflineClientContextMenu(node, { connected, banIdsForUid, isSure }), x, y, isOffered)
}

async function findBans(uniqueId: string): Promise<number[]> {
  if (!isServed('connection.listBans')) return []
  // Whoever may not see the bans cannot lift them either.
  const bans = await shownTab()
    .ask('connection.listBans')
    .catch(() => [])
  return bans.filter(({ uid }) => uid?.trim() === uniqueId).map(({ banId }) => banId)
}

/** From what the main process holds, so the menu opens at once. */
async function listGroups(target: 'channel' | 'server'): Promise<PermissionGroup[]> {
  if (!isServed('permissions.listGroups')) return []
  return shownTab()
    .ask('permissions.listGroups', target)
    .catch(() => [])
}

function fillChannelGroups(items: ContextMenuItem[], groups: PermissionGroup[], enabled: boolean) {
  const entry = findMenuEntry(items, 'user.channelGroup')
  if (!entry || groups.length === 0) return
  entry.submenu = groups
    .slice(0, MOST_GROUPS)
    .map((group) => groupEntry(`user.channelGroup.set.${group.id}`, group, enabled))
}

function fillServerGroups(
  items: ContextMenuItem[],
  groups: PermissionGroup[],
  enabled: boolean,
  { meta }: TreeNode,
) {
  const entry = findMenuEntry(items, 'user.serverGroup')
  if (!entry || groups.length === 0) return
  const own = new Set(meta?.serverGroups?.map(Number))
  const entries = groups.slice(0, MOST_GROUPS).map((group) => {
    const item = groupEntry(`user.serverGroup.toggle.${group.id}`, group, enabled)
    // A checkbox would take the place of the group's icon.
    return own.has(group.id) ? { ...item, label: `✓ ${group.name}` } : item
  })
  entry.submenu = [...entry.submenu!, sep, ...entries]
}

function groupEntry(id: string, { name, iconId }: PermissionGroup, enabled: boolean): ContextMenuItem {
  const serverUniqueId = useClientStore.getState().serverInfo?.uniqueId?.trim() || undefined
  return { id, label: name, enabled, iconId: iconId >>> 0 || undefined, serverUniqueId }
}

function fillMoveTargets(items: ContextMenuItem[], enabled: boolean) {
  const entry = findMenuEntry(items, 'user.moveTo') ?? findMenuEntry(items, 'bot.moveTo')
  const channels = flattenTree(useClientStore.getState().tree).filter(({ node }) => node.type === 'channel')
  if (!entry || channels.length === 0) return
  entry.submenu = channels.slice(0, MOST_CHANNELS).map(({ node, depth }) => ({
    id: `${entry.id}.${node.id}`,
    label: `${'—'.repeat(Math.min(depth, DEEPEST_INDENT))} ${node.name}`.trim(),
    enabled,
  }))
}
