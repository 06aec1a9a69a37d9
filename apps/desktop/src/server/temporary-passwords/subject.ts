import type { ServerSubject } from '../../session/subject.ts'
import {
  createTemporaryServerPassword,
  deleteTemporaryServerPassword,
  listTemporaryServerPasswords,
} from './temporary-passwords.ts'

export const temporaryPasswords = {
  requests: {
    'connection.listTemporaryServerPasswords': (_, { session }) => listTemporaryServerPasswords(session),
    'connection.createTemporaryServerPassword': (password, { session }) =>
      createTemporaryServerPassword(session, password),
    'connection.deleteTemporaryServerPassword': ({ password }, { session }) =>
      deleteTemporaryServerPassword(session, password),
  },
} satisfies ServerSubject
