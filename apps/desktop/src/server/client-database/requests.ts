/*
 * Hands the list, search and delete requests for the client database to the session that each one
 * comes with, passing the session first.
 */
import type { Subject } from '../../requests/subject.ts'
import { deleteClientDb, findClientDb, listClientDb } from './client-database.ts'

export const clientDatabase = {
  requests: {
    'connection.listClientDb': (range, { session }) => listClientDb(session, range),
    'connection.findClientDb': (search, { session }) => findClientDb(session, search),
    'connection.deleteClientDb': ({ clientDatabaseId }, { session }) =>
      deleteClientDb(session, clientDatabaseId),
  },
} satisfies Subject
