/*
 * Lists the requests behind the server edit dialog: reading gives the full set of properties or
 * null, while an edit may carry any part of that set.
 */
import { tabRequest } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  EditableServerPropertiesSchema,
  EditServerRequestSchema,
  OpenServerEditWindowSchema,
} from './records.ts'

export const serverEdit = {
  'connection.getEditableServerProperties': tabRequest(nothing, EditableServerPropertiesSchema.nullable(), {
    withoutTab: null,
  }),
  'connection.editServer': tabRequest(EditServerRequestSchema, nothing),
  'app.openServerEditWindow': tabRequest(mayBeLeftOut(OpenServerEditWindowSchema), done),
}
