import type { ServerSubject } from '../../session/subject.ts'
import { createQuery, deleteQuery, listQueries } from './query-logins.ts'

export const queryLogins = {
  requests: {
    'connection.listQueries': (_, { session }) => listQueries(session),
    'connection.createQuery': ({ username }, { session }) => createQuery(session, username),
    'connection.deleteQuery': ({ username }, { session }) => deleteQuery(session, username),
  },
} satisfies ServerSubject
