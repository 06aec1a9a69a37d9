import { z } from 'zod'
import { tabEvent, tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  CreatePrivilegeKeyRequestSchema,
  DeletePrivilegeKeyRequestSchema,
  EditPrivilegeKeySchema,
  GetPrivilegeKeyActionsSchema,
  PrivilegeKeyActionSchema,
  PrivilegeKeyEntrySchema,
  PrivilegeKeyRequestedSchema,
  UsePrivilegeKeyRequestSchema,
} from './records.ts'

export const privilegeKeys = {
  'connection.usePrivilegeKey': tabRequest(UsePrivilegeKeyRequestSchema, nothing),
  'connection.listPrivilegeKeys': tabRequest(nothing, z.array(PrivilegeKeyEntrySchema)),
  'connection.createPrivilegeKey': tabRequest(
    CreatePrivilegeKeyRequestSchema,
    z.object({ token: z.string() }),
  ),
  'connection.deletePrivilegeKey': tabRequest(DeletePrivilegeKeyRequestSchema, nothing),
  'connection.getPrivilegeKeyActions': tabRequest(
    GetPrivilegeKeyActionsSchema,
    z.array(PrivilegeKeyActionSchema),
  ),
  'connection.editPrivilegeKey': tabRequest(EditPrivilegeKeySchema, nothing),

  'connection.privilegeKeyRequested': tabEvent(PrivilegeKeyRequestedSchema),
  'connection.administratorTold': tabEvent(z.boolean(), 'hasAdministrator'),
}
