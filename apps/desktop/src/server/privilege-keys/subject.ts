import type { ServerSubject } from '../../session/subject.ts'
import {
  createPrivilegeKey,
  deletePrivilegeKey,
  editPrivilegeKey,
  getPrivilegeKeyActions,
  listPrivilegeKeys,
  tellOfAdministrator,
  usePrivilegeKey,
} from './privilege-keys.ts'

export const privilegeKeys = {
  commands: { notifyserverupdated: tellOfAdministrator },
  requests: {
    'connection.usePrivilegeKey': ({ token }, { session }) => usePrivilegeKey(session, token),
    'connection.listPrivilegeKeys': (_, { session }) => listPrivilegeKeys(session),
    'connection.createPrivilegeKey': (key, { session }) => createPrivilegeKey(session, key),
    'connection.deletePrivilegeKey': ({ token }, { session }) => deletePrivilegeKey(session, token),
    'connection.getPrivilegeKeyActions': ({ token }, { session }) => getPrivilegeKeyActions(session, token),
    'connection.editPrivilegeKey': (edit, { session }) => editPrivilegeKey(session, edit),
  },
} satisfies ServerSubject
