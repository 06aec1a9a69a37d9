import { brondalInvoke } from '../../bridge/brondal.ts'
import {
  isOwnClient,
  parseClientNumericId,
  resolveParentChannelId,
  treeClientNickname,
} from '../../channel-tree/walk.ts'
import { type ActionCall, activeConnection, type ContextAction, clientIdOr, NotAvailable } from './action.ts'

export const groupActions: Record<string, ContextAction> = {
  'user.serverGroup.dialog': {
    needs: 'app.openServerGroupAssignmentWindow',
    run: async ({ node, get }) => {
      const clientId = clientIdOr(node, 'Servergruppen-Dialog')
      const isSelf = isOwnClient(node) || node.meta?.isSelf === true
      const client = { clientId, nickname: treeClientNickname(node), isSelf }
      await brondalInvoke('app.openServerGroupAssignmentWindow', { ...client, ...activeConnection(get) })
    },
  },
  'user.serverGroup.toggle.': { needs: 'permissions.addGroupClient', run: toggleServerGroup },
  'user.channelGroup.set.': { needs: 'connection.setClientChannelGroup', run: setChannelGroup },
}

/** Whether somebody is in the group is decided by the server's list, and not by the tick in the menu. */
async function toggleServerGroup(call: ActionCall) {
  const { get, onThisTab } = call
  const groupId = Number(call.argument)
  const clientDatabaseId = await databaseIdOf(call, 'Servergruppe')
  const members = await onThisTab(brondalInvoke('permissions.listGroupClients', { groupId }))
  const isMember = members.some((member) => member.clientDatabaseId === clientDatabaseId)
  const change = isMember ? 'permissions.removeGroupClient' : 'permissions.addGroupClient'
  await brondalInvoke(change, { groupId, clientDatabaseId })
  get().pushLocalEvent(`Servergruppe ${groupId} ${isMember ? 'entfernt' : 'zugewiesen'}`)
}

async function setChannelGroup(call: ActionCall) {
  const channelId = resolveParentChannelId(call.node.parentId)
  if (!channelId) throw new NotAvailable('Channelgruppe')
  const clientDatabaseId = await databaseIdOf(call, 'Channelgruppe')
  const group = { clientDatabaseId, channelGroupId: Number(call.argument), channelId }
  await brondalInvoke('connection.setClientChannelGroup', group)
}

async function databaseIdOf({ node, onThisTab }: ActionCall, label: string): Promise<number> {
  const clientId = parseClientNumericId(node.id) ?? undefined
  const { clientDatabaseId } = await onThisTab(
    brondalInvoke('permissions.resolveClientDatabaseId', { clientId }),
  )
  if (!clientDatabaseId) throw new NotAvailable(`${label} (keine Database-ID)`)
  return clientDatabaseId
}
