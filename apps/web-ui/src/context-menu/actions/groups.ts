import {
  isOwnClient,
  parseClientNumericId,
  resolveParentChannelId,
  treeClientNickname,
} from '../../channel-tree/walk.ts'
import { t } from '../../i18n/language.ts'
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
  const change = isMember ? 'permissions.removeGroupClient' : 'permissions.addGroupClient'
  await tab.ask(change, { groupId, clientDatabaseId })
  say(t(isMember ? 'groups.removed' : 'groups.assigned', { groupId }))
}

async function setChannelGroup(call: ActionCall) {
  const channelId = resolveParentChannelId(call.node.parentId)
  if (!channelId) throw new NotAvailable(t('contextAction.channelGroup'))
  const clientDatabaseId = await databaseIdOf(call, t('contextAction.channelGroup'))
  const group = { clientDatabaseId, channelGroupId: Number(call.argument), channelId }
  await call.tab.ask('connection.setClientChannelGroup', group)
}

async function databaseIdOf({ node, tab }: ActionCall, label: string): Promise<number> {
  const clientId = parseClientNumericId(node.id) ?? undefined
  const { clientDatabaseId } = await tab.ask('permissions.resolveClientDatabaseId', { clientId })
  if (!clientDatabaseId) throw new NotAvailable(t('contextAction.withoutDatabaseId', { label }))
  return clientDatabaseId
}
