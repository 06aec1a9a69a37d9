import type { ServerSubject } from '../../session/subject.ts'
import { getClientConnectionInfo } from './client-connection.ts'
import { getServerConnectionInfo } from './server-connection.ts'

export const connectionInfo = {
  requests: {
    'connection.getServerConnectionInfo': (_, { session }) => getServerConnectionInfo(session),
    'connection.getClientConnectionInfo': ({ clientId }, { session }) =>
      getClientConnectionInfo(session, clientId),
  },
} satisfies ServerSubject
