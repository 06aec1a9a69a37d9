import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { type OverviewContext, PermissionSource } from '@brondal/shared/permissions/effective.ts'
import type { PermissionGroup, PermissionOverviewEntry } from '@brondal/shared/permissions/records.ts'
import type { AskTab } from '../../bridge/brondal.ts'
import { t } from '../../i18n/language.ts'
import { findNode } from '../../store/walk-tree.ts'

/** What bears on somebody in a channel, and the names that it takes to tell that. */
export type Overview = {
  context: OverviewContext
  entries: PermissionOverviewEntry[]
  permissions: ReadonlyMap<number, string>
  serverGroups: PermissionGroup[]
  channelGroups: PermissionGroup[]
}

const SKIP_CHANNEL_GROUP = 'b_client_skip_channelgroup_permissions'

export async function loadOverview(
  ask: AskTab,
  clientDatabaseId: number,
  channelId: number,
): Promise<Overview> {
  // Without their names, groups go by their numbers.
  const groupsOf = (target: 'server' | 'channel') =>
    ask('permissions.listGroups', { target, live: true }).catch(() => [])
  const [entries, catalog, serverGroups, channelGroups] = await Promise.all([
    ask('connection.getPermissionOverview', { clientDatabaseId, channelId }),
    ask('permissions.getCatalog'),
    groupsOf('server'),
    groupsOf('channel'),
  ])
  const skip = catalog.permissions.find(({ name }) => name === SKIP_CHANNEL_GROUP)
  return {
    context: { clientDatabaseId, channelId, skipChannelGroupPermissionId: skip?.id },
    entries,
    permissions: new Map(catalog.permissions.map(({ id, name }) => [id, name])),
    serverGroups,
    channelGroups,
  }
}

/** Who or what gives the permission. */
export function getSourceName(
  { type, id1, id2 }: PermissionOverviewEntry,
  { serverGroups, channelGroups }: Overview,
  tree: TreeNode[],
): string {
  const nameIn = (groups: PermissionGroup[], id: number) => groups.find((group) => group.id === id)?.name
  const channel = findNode(tree, `ch-${id1}`)?.name ?? `${t('infoPanel.channel')} ${id1}`
  switch (type) {
    case PermissionSource.serverGroup:
      return nameIn(serverGroups, id1) ?? `${t('context.user.serverGroup')} ${id1}`
    case PermissionSource.client:
      return t('adminTools.clientSource')
    case PermissionSource.channel:
      return channel
    case PermissionSource.channelGroup:
      return `${nameIn(channelGroups, id2) ?? `${t('context.user.channelGroup')} ${id2}`} · ${channel}`
    case PermissionSource.clientInChannel:
      return `${t('adminTools.channelClientSource')} · ${channel}`
    default:
      return `#${type}:${id1}`
  }
}
