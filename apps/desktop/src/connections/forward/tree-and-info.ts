import type { RequestHandlers } from '../../requests/register.ts'
import type { ConnectionService } from '../operations.ts'

export const treeAndInfoRequests = ({ active, tryActive }: ConnectionService) =>
  ({
    'connection.selectNode': (nodeId) => active().selectNode(nodeId),
    'connection.refreshUserInfo': (clientId) => active().getDetailedUserInfo(clientId),
    'connection.editServer': (changes) => active().editServer(changes),

    // Without a tab there is nothing to see, which is no failure.
    'connection.getState': () => tryActive()?.getState() ?? 'disconnected',
    'connection.getTree': () => tryActive()?.getTree() ?? [],
    'connection.getServerInfo': () => tryActive()?.getServerInfo() ?? null,
    'connection.getEditableServerProperties': () => tryActive()?.getEditableServerProperties() ?? null,
    'connection.getChannelInfo': (channelId) => tryActive()?.getChannelInfo(channelId) ?? null,
    'connection.refreshChannelInfo': (channelId) => tryActive()?.refreshChannelInfo(channelId) ?? null,
    'connection.getUserInfo': (clientId) => tryActive()?.getUserInfo(clientId) ?? null,
  }) satisfies RequestHandlers
