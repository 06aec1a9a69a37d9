import type { Subject } from '../../requests/subject.ts'
import { editServer, getEditableServerProperties } from './server-edit.ts'

export const serverEdit = {
  requests: {
    'connection.getEditableServerProperties': (_, { session }) => getEditableServerProperties(session),
    'connection.editServer': (changes, { session }) => editServer(session, changes),
  },
} satisfies Subject
