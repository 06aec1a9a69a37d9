import type { PermissionGroupsChanged } from '@brondal/shared/permissions/records.ts'
import type { Session } from '../../session/session.ts'
import type { ServerSubject } from '../../session/subject.ts'
import { fetchCatalogFromServer, getCatalog } from './catalog.ts'
import { catalogSnapshotPath } from './catalog-snapshot.ts'
import { copyGroup, copyValues, createGroup, deleteGroup, listGroups, renameGroup } from './groups.ts'
import { addGroupClient, listGroupClients, removeGroupClient, resolveClientDatabaseId } from './members.ts'
import { getPermissionOverview } from './overview.ts'
import { listValues, removeValue, setValue } from './values.ts'
import { windows } from './windows.ts'

export const permissions = {
  windows,
  requests: {
    'permissions.getCatalog': (_, { session }) => getCatalog(session, catalogSnapshotPath()),
    'permissions.listGroups': (request, { session }) => listGroups(session, request),
    'permissions.createGroup': async (request, { session }) => {
      const group = await createGroup(session, request)
      tellOfGroups(session, { target: request.target, reason: 'create', groupId: group.id })
      return group
    },
    'permissions.copyGroup': async (request, { session }) => {
      const group = await copyGroup(session, request)
      tellOfGroups(session, { target: request.target, reason: 'copy', groupId: group.id })
      return group
    },
    'permissions.renameGroup': async (request, { session }) => {
      await renameGroup(session, request)
      tellOfGroups(session, { target: request.target, reason: 'rename', groupId: request.groupId })
    },
    'permissions.deleteGroup': async (request, { session }) => {
      await deleteGroup(session, request)
      tellOfGroups(session, { target: request.target, reason: 'delete', groupId: request.groupId })
    },
    'permissions.copyValues': (request, { session }) => copyValues(session, request),

    'permissions.listValues': (subject, { session }) => listValues(session, subject),
    'permissions.setValue': (request, { session }) => setValue(session, request),
    'permissions.removeValue': (request, { session }) => removeValue(session, request),

    'connection.getPermissionOverview': (query, { session }) => getPermissionOverview(session, query),

    'permissions.listGroupClients': ({ groupId }, { session }) => listGroupClients(session, groupId),
    'permissions.addGroupClient': (member, { session }) => addGroupClient(session, member),
    'permissions.removeGroupClient': (member, { session }) => removeGroupClient(session, member),
    'permissions.resolveClientDatabaseId': (request, { session }) =>
      resolveClientDatabaseId(session, request),
  },

  // The list gives the own permissions their names, and those that a refusal is about.
  connected: (session) => void fetchCatalogFromServer(session).catch(() => {}),
} satisfies ServerSubject

const tellOfGroups = ({ broadcast }: Session, change: PermissionGroupsChanged) =>
  broadcast('permissions.groupsChanged', change)
