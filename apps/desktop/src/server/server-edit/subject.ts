import type { ServerSubject } from '../../session/subject.ts'
import { editServer, getEditableServerProperties } from './server-edit.ts'
import { windows } from './windows.ts'

export const serverEdit = {
  windows,
  requests: {
    'connection.getEditableServerProperties': (_, { session }) => getEditableServerProperties(session),
    'connection.editServer': (changes, { session }) => editServer(session, changes),
  },
} satisfies ServerSubject
