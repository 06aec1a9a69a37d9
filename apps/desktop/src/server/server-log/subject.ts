import type { ServerSubject } from '../../session/subject.ts'
import { viewServerLog } from './server-log.ts'

export const serverLog = {
  requests: {
    'connection.viewServerLog': (query, { session }) => viewServerLog(session, query),
  },
} satisfies ServerSubject
