import type { ServerSubject } from '../../session/subject.ts'
import { deleteClientDb, findClientDb, getClientDbInfo, listClientDb } from './client-database.ts'

export const clientDatabase = {
  requests: {
    'connection.listClientDb': (range, { session }) => listClientDb(session, range),
    'connection.findClientDb': (search, { session }) => findClientDb(session, search),
    // The pages ask by themselves, to show a name beside an id: a refusal is no news.
    'connection.getClientDbInfo': ({ clientDatabaseId }, { session }) =>
      session.service
        .withSuppressedCommandErrors(() => getClientDbInfo(session, clientDatabaseId))
        .then((entry) => entry ?? null)
        .catch(() => null),
    'connection.deleteClientDb': ({ clientDatabaseId }, { session }) =>
      deleteClientDb(session, clientDatabaseId),
  },
} satisfies ServerSubject
