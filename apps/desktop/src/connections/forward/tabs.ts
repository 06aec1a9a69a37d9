import type { RequestHandlers } from '../../requests/register.ts'
import type { ConnectionService } from '../operations.ts'

export const tabRequests = (connections: ConnectionService) =>
  ({
    'connection.connect': connections.connect,
    'connection.disconnect': connections.disconnect,
    'connection.disconnectAll': connections.disconnectAll,
    'connection.chooseTab': connections.setActive,
    'connection.listTabs': connections.listConnections,
    'connection.getQuitMessage': () => ({ message: connections.getQuitMessage() }),
    'connection.setQuitMessage': ({ message }) => ({ message: connections.setQuitMessage(message) }),
    'connection.setAway': connections.setAway,
  }) satisfies RequestHandlers
