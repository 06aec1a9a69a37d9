/*
 * Names the permission requests and the one event, and ties each to the schemas of its payload and
 * answer. Groups are addressed by target and id, while listing, setting and removing values take a
 * subject, which may also be a channel or a client. Creating or copying a group answers with a
 * group record; renaming, deleting and changing values answer with nothing.
 */
import { z } from 'zod'
import { tabEvent, tabRequest } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  CopyPermissionGroupSchema,
  CopyPermissionValuesSchema,
  CreatePermissionGroupSchema,
  DeletePermissionGroupSchema,
  ListPermissionGroupsRequestSchema,
  OpenPermissionEditorWindowSchema,
  OpenPermissionGroupCreateWindowSchema,
  OpenPermissionGroupRenameWindowSchema,
  OpenServerGroupAssignmentWindowSchema,
  PermissionCatalogSchema,
  PermissionGroupClientMutateSchema,
  PermissionGroupClientSchema,
  PermissionGroupClientsRequestSchema,
  PermissionGroupSchema,
  PermissionGroupsChangedSchema,
  PermissionOverviewEntrySchema,
  PermissionOverviewQuerySchema,
  PermissionSubjectSchema,
  PermissionValueSchema,
  RemovePermissionValueSchema,
  RenamePermissionGroupSchema,
  ResolveClientDatabaseIdSchema,
  SetPermissionValueSchema,
} from './records.ts'

/**
 * Setting a value answers with nothing, so a caller that wants to see the outcome has to ask for
 * 'permissions.listValues' again. In the same way 'permissions.groupsChanged' carries a target, a
 * reason and perhaps an id, but no group: a listener gets the groups from
 * 'permissions.listGroups'. Of the window requests only the editor's payload is wrapped in
 * mayBeLeftOut, since the others have fields that must be there, such as target or clientId.
 */
export const permissions = {
  'connection.getPermissionOverview': tabRequest(
    PermissionOverviewQuerySchema,
    z.array(PermissionOverviewEntrySchema),
  ),
  'permissions.getCatalog': tabRequest(nothing, PermissionCatalogSchema),
  'permissions.listGroups': tabRequest(ListPermissionGroupsRequestSchema, z.array(PermissionGroupSchema)),
  'permissions.createGroup': tabRequest(CreatePermissionGroupSchema, PermissionGroupSchema),
  'permissions.renameGroup': tabRequest(RenamePermissionGroupSchema, nothing),
  'permissions.deleteGroup': tabRequest(DeletePermissionGroupSchema, nothing),
  'permissions.copyGroup': tabRequest(CopyPermissionGroupSchema, PermissionGroupSchema),
  /** From one group onto another. */
  'permissions.copyValues': tabRequest(CopyPermissionValuesSchema, nothing),
  'permissions.listValues': tabRequest(PermissionSubjectSchema, z.array(PermissionValueSchema)),
  'permissions.setValue': tabRequest(SetPermissionValueSchema, nothing),
  'permissions.removeValue': tabRequest(RemovePermissionValueSchema, nothing),
  'permissions.listGroupClients': tabRequest(
    PermissionGroupClientsRequestSchema,
    z.array(PermissionGroupClientSchema),
  ),
  'permissions.addGroupClient': tabRequest(PermissionGroupClientMutateSchema, nothing),
  'permissions.removeGroupClient': tabRequest(PermissionGroupClientMutateSchema, nothing),
  'permissions.resolveClientDatabaseId': tabRequest(
    ResolveClientDatabaseIdSchema,
    z.object({ clientDatabaseId: z.number() }),
  ),
  'app.openPermissionEditorWindow': tabRequest(mayBeLeftOut(OpenPermissionEditorWindowSchema), done),
  'app.openPermissionGroupCreateWindow': tabRequest(OpenPermissionGroupCreateWindowSchema, done),
  'app.openPermissionGroupRenameWindow': tabRequest(OpenPermissionGroupRenameWindowSchema, done),
  'app.openServerGroupAssignmentWindow': tabRequest(OpenServerGroupAssignmentWindowSchema, done),

  'permissions.groupsChanged': tabEvent(PermissionGroupsChangedSchema),
}
