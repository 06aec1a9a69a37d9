import type { PermissionGroupTarget } from '@brondal/shared/permissions/records.ts'
import { t } from '../../i18n/language.ts'
import { confirmLeavingOwnGroup, confirmOwnChannelGroup } from '../../permissions/groups/own-group.ts'
import {
  isOwnClient,
  parseClientNumericId,
  resolveParentChannelId,
  treeClientNickname,
} from '../../store/walk-tree.ts'
import { type ActionCall, type ContextAction, clientIdOr, NotAvailable } from './action.ts'

export const groupActions: Record<string, ContextAction> = {
  'user.serverGroup.dialog': {
    needs: 'app.openServerGroupAssignmentWindow',
    run: ({ node, tab }) => {
      const clientId = clientIdOr(node, t('contextAction.serverGroups'))
      const isSelf = isOwnClient(node) || node.meta?.isSelf === true
      const client = { clientId, nickname: treeClientNickname(node), isSelf }
      return tab.ask('app.openServerGroupAssignmentWindow', client)
    },
  },
  'user.serverGroup.toggle.': { needs: 'permissions.addGroupClient', run: toggleServerGroup },
  'user.channelGroup.set.': { needs: 'connection.setClientChannelGroup', run: setChannelGroup },
}

/** Whether somebody is in the group is decided by the server's list, and not by the tick in the menu. */
async function toggleServerGroup(call: ActionCall) {
  const { say, tab } = call
  const groupId = Number(call.argument)
  const clientDatabaseId = await databaseIdOf(call, t('contextAction.serverGroup'))
  const members = await tab.ask('permissions.listGroupClients', { groupId })
  const isMember = members.some((member) => member.clientDatabaseId === clientDatabaseId)
  const name = await nameOfGroup(call, 'server')
  if (isMember && isOwnClient(call.node) && !(await confirmLeavingOwnGroup(name))) return
  const change = isMember ? 'permissions.removeGroupClient' : 'permissions.addGroupClient'
  await tab.ask(change, { groupId, clientDatabaseId })
  const group = name === call.argument ? name : `${name} (${groupId})`
  say(t(isMember ? 'groups.removed' : 'groups.assigned', { groupId: group }))
}

async function setChannelGroup(call: ActionCall) {
  const channelId = resolveParentChannelId(call.node.parentId)
  if (!channelId) throw new NotAvailable(t('contextAction.channelGroup'))
  const clientDatabaseId = await databaseIdOf(call, t('contextAction.channelGroup'))
  if (isOwnClient(call.node) && !(await confirmOwnChannelGroup(await nameOfGroup(call, 'channel')))) return
  const group = { clientDatabaseId, channelGroupId: Number(call.argument), channelId }
  await call.tab.ask('connection.setClientChannelGroup', group)
}

async function nameOfGroup({ argument, tab }: ActionCall, target: PermissionGroupTarget): Promise<string> {
  // Without its name, a group can still be changed.
  const groups = await tab.ask('permissions.listGroups', target).catch(() => [])
  return groups.find(({ id }) => String(id) === argument)?.name ?? argument
}

async function databaseIdOf({ node, tab }: ActionCall, label: string): Promise<number> {
  const clientId = parseClientNumericId(node.id) ?? undefined
  const { clientDatabaseId } = await tab.ask('permissions.resolveClientDatabaseId', { clientId })
  if (!clientDatabaseId) throw new NotAvailable(t('contextAction.withoutDatabaseId', { label }))
  return clientDatabaseId
}
